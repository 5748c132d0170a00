/** For a program that another one has started, with a line to it: they end together. */
export function endWithStarter(): void {
  process.once('disconnect', () => process.exit(0));
  // No event tells of a starter that was killed before this.
  if (!process.connected) process.exit(0);
  // Ctrl+C reaches every process of a terminal, but the starter still works with this one.
  process.on('SIGINT', () => {});
}
