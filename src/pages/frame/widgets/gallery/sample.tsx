/*
 * What the samples share: a handler without effect, options whose value is their label, and a
 * line.
 */
import type { ReactNode } from 'react';

export const nothing = (): void => {};

export const choices = (...labels: string[]) => labels.map((label) => ({ label, value: label }));

export function Line({ children }: { children: ReactNode }) {
  return <div className="qv-gallery-line">{children}</div>;
}
