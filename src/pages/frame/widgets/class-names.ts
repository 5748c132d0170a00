/** A widget's own class, and the one by which its user places it. */
export const classNames = (own: string, added: string | undefined): string =>
  added ? `${own} ${added}` : own;
