import { t } from '#shared/text/i18n';
import { useFeedbackCapabilities } from './use-feedback-capabilities';
import './feedback.css';

/** There for as long as a reply is unread. */
export function NewReplyDot() {
  if (useFeedbackCapabilities().unreadReplies === 0) return null;
  return <span className="qv-feedback-dot" role="img" aria-label={t('layout.nav.newReply')} />;
}
