import type { ReactNode, Ref } from 'react';
import type { PrivacyLevel } from '#shared/privacy/privacy-status';
import { LevelDot } from './privacy-marks';
import './privacy.css';

/** In the panel, in the floating window's narrow one, in a dialog, in a card of the settings. */
export type RowVariant = 'panel' | 'compact' | 'check' | 'card';

interface StateRowProps {
  ref?: Ref<HTMLDivElement>;
  variant: RowVariant;
  highlight?: boolean | undefined;
  icon: ReactNode;
  label: string;
  level: PrivacyLevel;
  stateText?: string | undefined;
  description?: ReactNode;
  /** At the right. */
  control?: ReactNode;
  /** Under the rest, across the row. */
  children?: ReactNode;
}

/** Names something that an interview depends on, and says how it stands. */
export function StateRow(props: StateRowProps) {
  const { ref, variant, highlight, icon, label, level, stateText, description, control } = props;
  return (
    <div ref={ref} className="qv-state-row" data-variant={variant} data-highlight={highlight}>
      <span className="qv-state-row-icon">{icon}</span>
      <div>
        <div className="qv-state-row-head">
          <strong>{label}</strong>
          <LevelDot level={level}>{stateText}</LevelDot>
        </div>
        {description && <p>{description}</p>}
      </div>
      {control && <div className="qv-state-row-control">{control}</div>}
      {props.children}
    </div>
  );
}
