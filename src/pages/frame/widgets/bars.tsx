import { type ReactNode, useLayoutEffect, useRef } from 'react';
import './bars.css';

interface FootBarProps {
  /**
   * `edge` runs across the window and is the `foot` of a `Page`. The others are the last card in its
   * column; `next` has the gold border.
   */
  variant?: 'edge' | 'card' | 'next';
  /** What comes and goes above the row: a failure, the reasons why the button waits. */
  above?: ReactNode;
  children: ReactNode;
}

/** Keeps the button that starts or sends in sight, however long the form above it is. */
export function FootBar({ variant = 'edge', above, children }: FootBarProps) {
  const bar = useScrollPadding();
  return (
    <div ref={bar} className="qv-foot-bar" data-variant={variant}>
      <div className="qv-foot-bar-column">
        {above}
        <div className="qv-foot-bar-row">{children}</div>
      </div>
    </div>
  );
}

/** A field that gets the focus is scrolled to above the bar, not to behind it. */
function useScrollPadding() {
  const ref = useRef<HTMLDivElement>(null);
  useLayoutEffect(() => {
    const bar = ref.current;
    const scroller = bar?.closest('main');
    if (!bar || !scroller) return;
    const observer = new ResizeObserver(() => {
      scroller.style.scrollPaddingBottom = `${bar.offsetHeight + 24}px`;
    });
    observer.observe(bar);
    return () => {
      observer.disconnect();
      scroller.style.scrollPaddingBottom = '';
    };
  }, []);
  return ref;
}

interface SelectionBarProps {
  /** How many are chosen, in words. */
  summary: ReactNode;
  /** What can be done with them. */
  children: ReactNode;
}

/** Floats over the page's foot and takes no room. Put it before the rows, so that Tab finds it. */
export function SelectionBar({ summary, children }: SelectionBarProps) {
  return (
    <div className="qv-selection-bar">
      <span role="status">{summary}</span>
      {children}
    </div>
  );
}
