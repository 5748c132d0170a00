import type { BrowserWindow } from 'electron';
import { isInterviewActive } from '../activity/interview-state';
import { isAppQuitting } from '../activity/quitting';
import { getFloatingWindow, noteFloatingWindow } from '../bridge/open-windows';
import { shouldConfirmFloatingClose } from '../windows/close-policy';
import { isPageReady, tellInFront } from './floating-page';

/** Closes the window for the core, which has settled what becomes of the interview. */
export function closeFloatingWindow(): void {
  const window = getFloatingWindow();
  // A window takes a moment to close. An interview that starts in it gets a window of its own.
  noteFloatingWindow(undefined);
  window?.close();
}

/** The user's close during an interview is a question about the interview, not about a window. */
export function askBeforeClosing(window: BrowserWindow): void {
  window.on('close', (event) => {
    const facts = {
      // The core lets go of the window before it closes it.
      programmatic: getFloatingWindow() !== window,
      quitting: isAppQuitting(),
      interviewActive: isInterviewActive(),
      rendererReady: isPageReady(window),
    };
    if (!shouldConfirmFloatingClose(facts)) return;
    event.preventDefault();
    tellInFront(window, 'interview:confirm-end');
  });
}
