import { WarningFilled } from '@ant-design/icons';
import type { CSSProperties } from 'react';
import { THEME_COLORS } from '../theme/inline-tokens';
import './action-blockers.css';

/** One reason why an action can't be taken, and what would remove it. */
export interface ActionBlocker {
  key: string;
  text: string;
  actions?: readonly { label: string; onClick: () => void }[];
}

interface ActionBlockersProps {
  /** For the `aria-describedby` of the button that waits for these. */
  id?: string;
  items: readonly ActionBlocker[];
  style?: CSSProperties;
}

/** Stands by a disabled button and says why it is. */
export function ActionBlockers({ id, items, style }: ActionBlockersProps) {
  if (items.length === 0) return null;
  return (
    <div
      id={id}
      className="qv-blockers"
      role="status"
      style={{ background: THEME_COLORS.warningBackground, ...style }}
    >
      <ul>
        {items.map(({ key, text, actions = [] }) => (
          <li key={key}>
            <WarningFilled style={{ color: THEME_COLORS.warning, fontSize: 12 }} aria-hidden />
            <span>
              {text}
              {actions.map(({ label, onClick }) => (
                <button key={label} type="button" className="qv-text-button" onClick={onClick}>
                  {label}
                </button>
              ))}
            </span>
          </li>
        ))}
      </ul>
    </div>
  );
}
