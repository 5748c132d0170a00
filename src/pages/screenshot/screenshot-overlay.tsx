import { useLayoutEffect } from 'react';
import type { SelectionRect } from '#shared/screenshot/events';
import { useThemeRuntime } from '../frame/theme/theme-runtime';
import { rectOf, TOOLBAR_SIZE, toolbarPlace } from './selection';
import { cancelSelection, confirmSelection, useSelection } from './use-selection';
import './screenshot-overlay.css';

/** Lies over a whole display, on which the user drags the region that holds the question. */
export function ScreenshotOverlay() {
  useThemeRuntime('app');
  useLayoutEffect(makeDocumentTransparent, []);
  const selection = useSelection();
  const rect = rectOf(selection);

  return (
    <main className="qv-screenshot-overlay" data-state={selection.kind} aria-label="选择题目区域">
      {selection.kind === 'start' && (
        <h1 className="qv-screenshot-hint">🖱 拖动鼠标选择题目区域 · Esc 取消</h1>
      )}
      {rect && (
        <div
          className="qv-screenshot-box"
          style={{ left: rect.x, top: rect.y, width: rect.width, height: rect.height }}
        />
      )}
      {selection.kind === 'confirming' && <Toolbar rect={selection.rect} />}
    </main>
  );
}

function Toolbar({ rect }: { rect: SelectionRect }) {
  const place = toolbarPlace(rect, { width: innerWidth, height: innerHeight });
  return (
    <div className="qv-screenshot-toolbar" style={{ ...place, ...TOOLBAR_SIZE }}>
      <button
        type="button"
        className="qv-screenshot-confirm"
        onClick={() => confirmSelection(rect)}
      >
        识别
      </button>
      <button type="button" onClick={cancelSelection}>
        取消
      </button>
    </div>
  );
}

/** Gives the way back. */
function makeDocumentTransparent(): () => void {
  const layers = [...document.querySelectorAll<HTMLElement>('html, body, #root')];
  const before = layers.map(({ style }) => ({ style, background: style.background }));
  for (const { style } of layers) style.background = 'transparent';
  return () => {
    for (const { style, background } of before) style.background = background;
  };
}
