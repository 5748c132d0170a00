/** Names that the shell or a library made up may be of any length. */
const NAME_MAX = 64;

interface ChildProcessGoneReport {
  message: string;
  context: {
    type: string;
    reason: string;
    exitCode?: number;
    serviceName?: string;
    name?: string;
  };
}

/** What to report when a process of the shell has ended; null when it ended as it should. */
export function childProcessGoneReport(
  details: Readonly<Record<string, unknown>>,
): ChildProcessGoneReport | null {
  const reason = textOf(details.reason) ?? 'unknown';
  if (reason === 'clean-exit') return null;

  const type = textOf(details.type) ?? 'unknown';
  const context: ChildProcessGoneReport['context'] = { type, reason };
  if (typeof details.exitCode === 'number') context.exitCode = details.exitCode;
  const serviceName = textOf(details.serviceName)?.slice(0, NAME_MAX);
  if (serviceName !== undefined) context.serviceName = serviceName;
  const name = textOf(details.name)?.slice(0, NAME_MAX);
  if (name !== undefined) context.name = name;
  return { message: `child-process-gone type=${type} reason=${reason}`, context };
}

function textOf(value: unknown): string | undefined {
  return typeof value === 'string' ? value : undefined;
}
