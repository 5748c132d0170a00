/*
 * Lists the user's own feedbacks and marks new replies as read once they are on screen. The loader
 * fetches the items and hands them to the inner list, which draws the cards and reports the marks.
 */
import { useEffect } from 'react';
import type { FeedbackItem } from '#shared/feedback/records';
import { t } from '#shared/text/i18n';
import { api } from '../../frame/api/api';
import { Note } from '../../frame/widgets/note';
import { Loaded, Nothing } from './loaded';
import { MyFeedbackItem } from './my-feedback-item';

interface MyFeedbackListProps {
  showcase: boolean;
  /** The count of unread replies may be another now. */
  onChanged(): void;
}

export function MyFeedbackList(props: MyFeedbackListProps) {
  return (
    <Loaded load={api.getMyFeedbacks} failure="feedback.mine.loadFailed">
      {(items) => <Items items={items} {...props} />}
    </Loaded>
  );
}

/** To be shown is to be read. */
function Items({ items, showcase, onChanged }: MyFeedbackListProps & { items: FeedbackItem[] }) {
  useEffect(() => {
    // Waits until each mark has succeeded or failed, so one failure does not keep the parent from
    // recounting. The callback should keep its identity between renders: a new one runs this
    // effect again and sends the marks again.
    const unread = items.filter(({ replyUnread }) => replyUnread === true);
    if (unread.length === 0) return;
    void Promise.allSettled(unread.map(({ id }) => api.markFeedbackRead(id))).then(onChanged);
  }, [items, onChanged]);

  return (
    <div className="qv-feedback-stack">
      {items.length === 0 && <Nothing title="feedback.mine.empty" hint="feedback.mine.emptyHint" />}
      {items.map((item) => (
        <MyFeedbackItem key={item.id} loaded={item} showcase={showcase} onChanged={onChanged} />
      ))}
      <Note>{t('feedback.mine.replyHint')}</Note>
    </div>
  );
}
