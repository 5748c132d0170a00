import type { ReactNode } from 'react';

export function Section({ title, children }: { title: string; children: ReactNode }) {
  return (
    <section className="qv-round-section">
      <h3>{title}</h3>
      {children}
    </section>
  );
}

interface FactProps {
  label: string;
  /** At the right end of the line. */
  action?: ReactNode;
  children: ReactNode;
}

/** One line of a section. */
export function Fact({ label, action, children }: FactProps) {
  return (
    <div className="qv-round-fact">
      <span>{label}</span>
      <div>{children}</div>
      {action}
    </div>
  );
}
