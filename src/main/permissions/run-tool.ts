import { execFile } from 'node:child_process';

/** A tool of the operating system that takes longer than this hangs. */
const TOOL_TIMEOUT_MS = 2000;

/** Runs a program without a shell and gives what it printed; fails unless it ends with code 0. */
export type RunTool = (file: string, args: readonly string[]) => Promise<string>;

export const runTool: RunTool = (file, args) =>
  new Promise((resolve, reject) => {
    const options = { timeout: TOOL_TIMEOUT_MS, windowsHide: true, encoding: 'utf8' } as const;
    execFile(file, args, options, (error, stdout) => {
      if (error) reject(error);
      else resolve(stdout);
    });
  });
