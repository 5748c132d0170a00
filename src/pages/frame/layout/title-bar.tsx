/*
 * Draws a header with optional status content and, where the system draws no buttons, three of its
 * own. The platform and the window actions are read from the core bridge at each render, and a
 * click goes straight on to the matching action.
 */
import type { ReactNode } from 'react';
import { t } from '#shared/text/i18n';
import { core } from '../bridge';
import './title-bar.css';

/** Line drawings on a grid of 11 units. */
const WINDOW_BUTTON_ART = {
  minimize: 'M0.5 5.5h10',
  maximize: 'M1 1h9v9h-9z',
  close: 'M1 1l9 9M10 1l-9 9',
};

/** The window's own title bar: it moves the window, and closes it where the system leaves that to us. */
export function TitleBar({ children }: { children?: ReactNode }) {
  const { platform, window } = core();
  // An empty platform name counts as one with system buttons. With 'win32' this is false, and the
  // three buttons below are drawn.
  const systemButtons = platform === 'darwin' || platform === '';
  return (
    <header className="qv-app-title-bar" data-system-buttons={systemButtons}>
      {children && <div className="qv-app-title-status">{children}</div>}
      {!systemButtons && (
        <div className="qv-app-winbtns">
          <WindowButton
            art={WINDOW_BUTTON_ART.minimize}
            label={t('layout.titleBar.minimize')}
            onClick={window.minimize}
          />
          <WindowButton
            art={WINDOW_BUTTON_ART.maximize}
            label={t('layout.titleBar.maximize')}
            onClick={window.maximize}
          />
          <WindowButton
            art={WINDOW_BUTTON_ART.close}
            label={t('common.close')}
            onClick={window.close}
            closes
          />
        </div>
      )}
    </header>
  );
}

interface WindowButtonProps {
  art: string;
  label: string;
  onClick: () => void;
  /**
   * Left out, it stays undefined and React writes no data-close attribute, so of the three only
   * the close button carries one.
   */
  closes?: boolean;
}

/**
 * The click is wrapped so that the window action is called without React's event as an argument.
 */
function WindowButton({ art, label, onClick, closes }: WindowButtonProps) {
  return (
    <button
      type="button"
      className="qv-app-winbtn"
      data-close={closes}
      aria-label={label}
      title={label}
      onClick={() => onClick()}
    >
      <svg width="11" height="11" viewBox="0 0 11 11" aria-hidden fill="none" stroke="currentColor">
        <path d={art} />
      </svg>
    </button>
  );
}
