import { type KeyboardEvent, type PointerEvent, type ReactNode, useState } from 'react';
import { clamp } from '#shared/base/clamp';
import { GUIDE_ANCHORS } from '#shared/guides/anchors';
import { t } from '#shared/text/i18n';
import './split-view.css';

/** In percent: the transcript's share of the width, and the question list's of the height. */
const SPLITS = {
  col: { usual: 38, least: 20, most: 60, less: 'ArrowLeft', more: 'ArrowRight' },
  row: { usual: 35, least: 15, most: 70, less: 'ArrowUp', more: 'ArrowDown' },
};
const KEY_STEP = 2;

type Axis = keyof typeof SPLITS;

/** Transcript at the left; questions above their answer at the right. */
export function SplitView(props: { left: ReactNode; top: ReactNode; bottom: ReactNode }) {
  const [shares, setShares] = useState({ col: SPLITS.col.usual, row: SPLITS.row.usual });
  const [dragging, setDragging] = useState<Axis>();
  const handle = (axis: Axis) => (
    <Handle
      axis={axis}
      share={shares[axis]}
      isDragging={dragging === axis}
      onDragging={setDragging}
      onShare={(share) => {
        const { least, most } = SPLITS[axis];
        setShares({ ...shares, [axis]: clamp(share, least, most) });
      }}
    />
  );
  const dragged = dragging && Math.round(shares[dragging]);
  return (
    <main className="qv-floating-main">
      <div className="qv-floating-left" style={{ width: `${shares.col}%` }}>
        {props.left}
      </div>
      {handle('col')}
      <div className="qv-floating-right">
        <div className="qv-floating-top" style={{ height: `${shares.row}%` }}>
          {props.top}
        </div>
        {handle('row')}
        {props.bottom}
        {dragged && <div className="qv-floating-shares">{`${dragged}% | ${100 - dragged}%`}</div>}
      </div>
    </main>
  );
}

interface HandleProps {
  axis: Axis;
  share: number;
  isDragging: boolean;
  onDragging: (axis: Axis | undefined) => void;
  onShare: (share: number) => void;
}

function Handle({ axis, share, isDragging, onDragging, onShare }: HandleProps) {
  const { usual, least, most, less, more } = SPLITS[axis];
  const isColumn = axis === 'col';

  function grab(event: PointerEvent): void {
    if (event.button !== 0) return;
    // The handle keeps the pointer, and its cursor, wherever it goes: also outside the window.
    event.currentTarget.setPointerCapture(event.pointerId);
    event.preventDefault();
    onDragging(axis);
  }

  function drag({ currentTarget, clientX, clientY }: PointerEvent): void {
    const area = isDragging && currentTarget.parentElement?.getBoundingClientRect();
    if (!area) return;
    const part = isColumn ? (clientX - area.left) / area.width : (clientY - area.top) / area.height;
    onShare(100 * part);
  }

  function step({ key }: KeyboardEvent): void {
    if (key === less || key === more) onShare(share + (key === less ? -KEY_STEP : KEY_STEP));
  }

  return (
    // biome-ignore lint/a11y/useSemanticElements: a rule can have no area to grab around it
    <div
      className="qv-floating-handle"
      role="separator"
      tabIndex={0}
      aria-label={t(isColumn ? 'floating.window.splitHandleX' : 'floating.window.splitHandleY')}
      aria-orientation={isColumn ? 'vertical' : 'horizontal'}
      aria-valuenow={Math.round(share)}
      aria-valuemin={least}
      aria-valuemax={most}
      data-guide={isColumn ? GUIDE_ANCHORS.fwSplitCol : undefined}
      onPointerDown={grab}
      onPointerMove={drag}
      onLostPointerCapture={() => onDragging(undefined)}
      onDoubleClick={() => onShare(usual)}
      onKeyDown={step}
    />
  );
}
