/*
 * Offers the ways to reach people directly: a support chat that opens through the bridge or by QR
 * code, and two groups that are joined by QR code. The section named by the caller decides which
 * card, if any, is scrolled into view when it mounts.
 */
import { MessageOutlined } from '@ant-design/icons';
import { Button, QRCode } from 'antd';
import { CAMPUS_GROUP_URL, SOCIAL_GROUP_URL, SUPPORT_CHAT_URL } from '#shared/deployment-settings';
import { type TextKey, t } from '#shared/text/i18n';
import { tryCore } from '../../frame/bridge';
import { Card } from '../../frame/widgets/card';
import { Note } from '../../frame/widgets/note';
import type { FeedbackPreset } from '../drawer-store';
import { PrivacyLink } from '../privacy-link';

/**
 * Serves as a ref callback: React calls it with the element on mount and with null on unmount,
 * hence the guard. It has to stay a module-level function, because a function created during
 * render would be a new ref each time, and each render would pull the reader back to the card. The
 * offset counts from the nearest positioned ancestor, so it fits as a scroll position while that
 * ancestor is the drawer body.
 */
function scrollToTop(card: HTMLElement | null): void {
  const body = card?.closest('.qv-drawer-body');
  if (card && body) body.scrollTop = card.offsetTop;
}

/**
 * With 'chat' or 'groups' one card gets the scrolling ref; any other section leaves both refs
 * undefined and the scroll position alone.
 */
export function FeedbackContactPanel({ section }: { section: FeedbackPreset['section'] }) {
  return (
    <div className="qv-feedback-stack">
      <Card className="qv-feedback-chat" ref={section === 'chat' ? scrollToTop : undefined}>
        <div className="qv-feedback-item">
          <h3>{t('feedback.contactUs.chatTitle')}</h3>
          <p className="qv-feedback-text">
            {t('feedback.contactUs.chatDesc')}
            {t('feedback.contactUs.chatLater')}
          </p>
          <Button
            icon={<MessageOutlined aria-hidden />}
            onClick={() => void tryCore('app:open-link', SUPPORT_CHAT_URL)}
          >
            {t('feedback.contactUs.chatOpen')}
          </Button>
        </div>
        <Code
          url={SUPPORT_CHAT_URL}
          name="feedback.contactUs.chatQrAlt"
          caption="feedback.contactUs.scan"
        />
      </Card>
      <Card className="qv-feedback-item" ref={section === 'groups' ? scrollToTop : undefined}>
        <h3>{t('feedback.contactUs.groupsTitle')}</h3>
        <p className="qv-feedback-text">{t('feedback.contactUs.groupsDesc')}</p>
        <div className="qv-feedback-groups">
          <Code
            url={CAMPUS_GROUP_URL}
            name="feedback.contactUs.campusAlt"
            caption="feedback.contactUs.campus"
          />
          <Code
            url={SOCIAL_GROUP_URL}
            name="feedback.contactUs.socialAlt"
            caption="feedback.contactUs.social"
          />
        </div>
      </Card>
      <Note>
        {t('feedback.contactUs.privacyBefore')}
        <PrivacyLink />
      </Note>
    </div>
  );
}

/** Dark on white in both themes: phones read nothing else. */
function Code({ url, name, caption }: { url: string; name: TextKey; caption: TextKey }) {
  return (
    <figure className="qv-feedback-code">
      <QRCode
        type="svg"
        value={url}
        size={128}
        color="black"
        bgColor="white"
        aria-label={t(name)}
      />
      <figcaption className="qv-feedback-meta">{t(caption)}</figcaption>
    </figure>
  );
}
