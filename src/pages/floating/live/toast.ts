import { copyAiGenerated } from '#shared/aigc/clipboard';
import { withoutBoldMarks } from '#shared/text/bold-words';
import { t } from '#shared/text/i18n';
import type { Live } from './live';
import type { Toast } from './state';

const TOAST_MS = 1800;

/** The window has one toast: a new one takes the place of the last. */
export function showToast(live: Live, text: string, type: Toast['type'] = 'info', ms = TOAST_MS) {
  live.set({ toast: { text, type } });
  live.timers.toast.set(ms, () => live.set({ toast: undefined }));
}

/** For a chat, which would show the marks of bold words as they are. */
export async function copyGenerated(live: Live, text: string, doneText: string): Promise<void> {
  const copied = await copyAiGenerated(withoutBoldMarks(text), (labelled) =>
    navigator.clipboard.writeText(labelled),
  );
  if (copied) showToast(live, doneText, 'success');
  else showToast(live, t('floating.window.copyFailed'), 'error');
}
