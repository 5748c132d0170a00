/** How the kit's components behave in our windows. */
import { LoadingOutlined } from '@ant-design/icons';

export const BUTTONS = {
  /** Two Chinese characters on a button stay together. */
  autoInsertSpace: false,
  /** The kit's own grows and shrinks, and stays on the button, unseen, when the work ends at once. */
  loadingIcon: <LoadingOutlined aria-hidden />,
};

const TITLE_BAR = 'var(--qv-title-bar-height)';
const UNDER_TITLE_BAR = { top: TITLE_BAR };

/** A dialog covers the page, never the bar by which the window is moved and closed. */
export const DIALOGS = {
  centered: true,
  styles: { mask: UNDER_TITLE_BAR, wrapper: UNDER_TITLE_BAR },
};

/** On a dark page a shadow alone doesn't part a popup from the cards below it. */
export const POPOVERS = { styles: { container: { border: '1px solid var(--qv-line-strong)' } } };

/** On the title bar the system takes every click for itself, also one on a toast's button. */
export const TOASTS = { top: `calc(${TITLE_BAR} + var(--qv-connection-strip-height, 0px) + 8px)` };
