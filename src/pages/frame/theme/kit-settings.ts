/** How the kit's components behave in our windows. */

/** Two Chinese characters on a button stay together. */
export const BUTTONS = { autoInsertSpace: false };

const TITLE_BAR = 'var(--qv-title-bar-height)';
const UNDER_TITLE_BAR = { top: TITLE_BAR };

/** A dialog covers the page, never the bar by which the window is moved and closed. */
export const DIALOGS = {
  centered: true,
  styles: { mask: UNDER_TITLE_BAR, wrapper: UNDER_TITLE_BAR },
};

/** On the title bar the system takes every click for itself, also one on a toast's button. */
export const TOASTS = { top: `calc(${TITLE_BAR} + 8px)` };
