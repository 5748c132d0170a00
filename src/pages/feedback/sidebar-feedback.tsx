/*
 * Puts a feedback button in the navigation that opens the feedback drawer, or closes it when it is
 * already open. The current route decides whether the button may appear at all, and the same route
 * goes along with the opening, so the drawer learns which page it was called from.
 */
import { MailOutlined } from '@ant-design/icons';
import { useLocation } from 'react-router-dom';
import { t } from '#shared/text/i18n';
import { useFeedbackDrawerStore } from './drawer-store';
import { NewReplyDot } from './new-reply-dot';
import { useFeedbackEntry } from './use-feedback-entry';

export function SidebarFeedback() {
  const { pathname } = useLocation();
  const entry = useFeedbackEntry(pathname);
  const { open: isOpen, closeDrawer } = useFeedbackDrawerStore();
  if (!entry.enabled) return null;
  return (
    <li>
      <button
        type="button"
        className="qv-app-nav-item"
        title={t('layout.nav.feedback')}
        data-active={isOpen}
        aria-haspopup="dialog"
        aria-expanded={isOpen}
        onClick={isOpen ? closeDrawer : () => entry.open({ source: 'sidebar', pathname })}
      >
        <MailOutlined aria-hidden />
        {t('layout.nav.feedback')}
        <NewReplyDot />
      </button>
    </li>
  );
}
