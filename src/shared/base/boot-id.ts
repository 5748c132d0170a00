/** Names one run of a process: when it began, and a few letters against a clock that stood still. */
export function newBootId(nowMs: number, random: () => number = Math.random): string {
  return `${nowMs.toString(36)}-${random().toString(36).slice(2, 10)}`;
}
