import { type ChildProcess, spawn } from 'node:child_process';
import { isDeepLinkArgument } from '#shared/attribution/link-attribution';

/** What the application leaves with when it wants to be started again. */
const RESTART_EXIT_CODE = 75;

interface Application {
  /** Settles with the exit code of its last run. */
  readonly exited: Promise<number>;
  terminate(): void;
}

/**
 * Runs the application in the real desktop shell, and again when it restarts. A run that the shell
 * itself had started would be on its own: server and pages end with the first one.
 */
export function runDesktopShell(program: string, args: readonly string[]): Application {
  const env = { ...process.env, QUORVEL_RESTART_EXIT_CODE: String(RESTART_EXIT_CODE) };
  let child: ChildProcess;
  let mayRestart = true;

  async function run(args: readonly string[]): Promise<number> {
    child = spawn(program, args, { stdio: 'inherit', env });
    const code = await new Promise<number | null>((resolve) => child.once('exit', resolve));
    if (code !== RESTART_EXIT_CODE || !mayRestart) return code ?? 1;
    return run(args.filter((arg) => !isDeepLinkArgument(arg)));
  }

  return {
    exited: run(args),
    terminate() {
      mayRestart = false;
      child.kill();
    },
  };
}
