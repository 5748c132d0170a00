import type { ReactNode } from 'react';

interface PanelProps {
  /** Stays at the drawer's bottom while the rest scrolls. */
  bar?: ReactNode;
  children: ReactNode;
}

/** The content of one tab. */
export function Panel({ bar, children }: PanelProps) {
  return (
    <div ref={beginAtTheTop} className="qv-job-panel">
      <div className="qv-job-panel-content">{children}</div>
      {bar && <div className="qv-drawer-foot">{bar}</div>}
    </div>
  );
}

/** The view that stood in this tab before may have been scrolled far down. */
function beginAtTheTop(panel: HTMLElement | null): void {
  panel?.parentElement?.scrollTo({ top: 0 });
}
