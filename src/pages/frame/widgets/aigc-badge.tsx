import { SoundFilled } from '@ant-design/icons';
import { Popover } from 'antd';
import {
  type CSSProperties,
  type KeyboardEvent,
  memo,
  type SyntheticEvent,
  useId,
  useState,
} from 'react';
import { type AigcBadgeCopy, type AigcBadgeKind, aigcBadgeCopy } from './aigc-badge-copy';
import { AigcIcon } from './icons';
import './aigc-badge.css';

interface AigcBadgeProps {
  kind?: AigcBadgeKind;
  compact?: boolean;
  style?: CSSProperties;
}

const stop = (event: SyntheticEvent): void => event.stopPropagation();

/** A badge often stands in a row that opens something: what happens on it stays there. */
const KEPT_TO_ITSELF = {
  onClick: stop,
  onMouseDown: stop,
  onMouseUp: stop,
  onKeyDown: stop,
  onKeyUp: stop,
};

/** Says that a machine has made what stands beside it, and on request what that means. */
export const AigcBadge = memo(function AigcBadge(props: AigcBadgeProps) {
  const { kind = 'content', compact = false, style } = props;
  const [open, setOpen] = useState(false);
  const tipId = `qv-aigc-${useId()}`;
  const copy = aigcBadgeCopy(kind);
  const Icon = kind === 'voice' ? SoundFilled : AigcIcon;
  const closeOnEscape = (event: KeyboardEvent): void => {
    if (event.key === 'Escape') setOpen(false);
  };

  return (
    <span className="qv-aigc-anchor" style={style} {...KEPT_TO_ITSELF}>
      <Popover
        open={open}
        onOpenChange={setOpen}
        trigger={['hover', 'focus']}
        placement="bottomLeft"
        content={<AigcTooltipContent {...copy} />}
      >
        <button
          type="button"
          className="qv-aigc-badge"
          data-aigc-badge={kind}
          data-compact={compact}
          aria-label={copy.label}
          aria-describedby={tipId}
          // As a trigger of the popover a click would close what the pointer has just opened.
          onClick={() => setOpen(true)}
          onKeyDown={closeOnEscape}
        >
          <Icon className="qv-aigc-icon" aria-hidden />
          <span aria-hidden>{copy.label}</span>
        </button>
      </Popover>
      <span id={tipId} className="qv-visually-hidden">
        {copy.tip}
      </span>
    </span>
  );
});

function AigcTooltipContent({ label, tip }: AigcBadgeCopy) {
  return (
    <div className="qv-aigc-tip">
      <strong>{label}</strong>
      <p>{tip}</p>
    </div>
  );
}
