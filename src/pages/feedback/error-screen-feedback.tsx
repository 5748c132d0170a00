/*
 * Offers feedback from the error screen, as a hint and as a button. The button opens a bug report
 * that asks for the error logs, and the drawer is rendered right beside it instead of in the
 * layout's host.
 */
import { App } from 'antd';
import { t } from '#shared/text/i18n';
import { AppThemeProvider } from '../frame/theme/app-theme-provider';
import { TOASTS } from '../frame/theme/kit-settings';
import { useHostedDrawer } from './drawer-host';
import { FeedbackDrawer } from './feedback-drawer';
import { useFeedbackEntry } from './use-feedback-entry';

export function ErrorScreenHint() {
  return useFeedbackEntry().enabled && t('common.errorBoundary.feedbackHint');
}

/** The layout is gone, and theme and toasts may be: the drawer brings its own, once it is wanted. */
export function ErrorScreenFeedback() {
  // Both hooks come before the early return, because React needs the same hooks in the same order
  // on each render.
  const drawer = useHostedDrawer();
  const { enabled, open } = useFeedbackEntry();
  if (!enabled) return null;
  const report = () => open({ source: 'error', type: 'BUG', attachErrorLogs: true });
  return (
    <>
      <button type="button" data-primary onClick={report}>
        {t('common.errorBoundary.feedback')}
      </button>
      {drawer && (
        <AppThemeProvider>
          <App message={TOASTS} style={{ display: 'contents' }}>
            <FeedbackDrawer key={drawer.openSeq} {...drawer} />
          </App>
        </AppThemeProvider>
      )}
    </>
  );
}
