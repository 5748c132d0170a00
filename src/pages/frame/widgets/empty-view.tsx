import type { ReactNode } from 'react';
import type { MascotState } from '../art/mascot';
import { KoiMascot } from './koi-mascot';
import './states.css';

interface EmptyViewProps {
  title?: string;
  text?: ReactNode;
  mascot?: MascotState;
  size?: number;
  /** 1 where this is all that the page shows. */
  headingLevel?: 1 | 2;
  /** What can be done about it. */
  children?: ReactNode;
}

/** Stands where there is nothing to show, says why and what comes next. */
export function EmptyView({
  title,
  text,
  mascot = 'xianyu',
  size = 96,
  headingLevel = 2,
  children,
}: EmptyViewProps) {
  const Heading = `h${headingLevel}` as const;
  return (
    <div className="qv-state">
      <KoiMascot state={mascot} size={size} />
      {title && <Heading className="qv-state-title">{title}</Heading>}
      {text && <p className="qv-state-text">{text}</p>}
      {children && <div className="qv-state-actions">{children}</div>}
    </div>
  );
}
