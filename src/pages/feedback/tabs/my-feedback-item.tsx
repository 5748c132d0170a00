/*
 * Draws one feedback that the user has sent, with its state, the team's reply and the two things
 * the user can still do: answer whether it is resolved, and choose how an adopted idea is signed.
 * The card works on its own copy of the item. An answer travels from the status note to the
 * server, and what comes back is merged into that copy, which then decides what is drawn next.
 * Both actions go through the shared request hook, so a failure shows a toast and leaves the card
 * as it was.
 */
import { CheckOutlined } from '@ant-design/icons';
import { Button, Switch } from 'antd';
import { useState } from 'react';
import {
  ADOPTION_STEPS,
  adoptionStepIndex,
  type FeedbackAdoption,
  type FeedbackItem,
  feedbackMetaLine,
  feedbackStatusNote,
  formatFeedbackDate,
} from '#shared/feedback/records';
import {
  FEEDBACK_STATUS_LABELS,
  type FeedbackStatus,
  labelIn,
  SHOWCASE_STAGE_LABELS,
} from '#shared/feedback/vocabulary';
import { t } from '#shared/text/i18n';
import { api } from '../../frame/api/api';
import { pageClock } from '../../frame/time/page-clock';
import { Card } from '../../frame/widgets/card';
import { Note } from '../../frame/widgets/note';
import { StatusDot } from '../../frame/widgets/status-dot';
import { Tag } from '../../frame/widgets/tag';
import type { Tone } from '../../frame/widgets/tone';
import { useRequest } from '../use-request';

/**
 * Partial on purpose of the lookup: a status that is not listed yields undefined, and the tag is
 * then given no tone.
 */
const STATUS_TONES: Partial<Record<FeedbackStatus, Tone>> = {
  PROCESSING: 'info',
  REPLIED: 'info',
  RESOLVED: 'success',
};

interface MyFeedbackItemProps {
  /** As the list brought it: a reply that was new then keeps its mark. */
  loaded: FeedbackItem;
  /**
   * The nickname switch needs this and an adoption that is already published.
   */
  showcase: boolean;
  onChanged(): void;
}

export function MyFeedbackItem({ loaded, showcase, onChanged }: MyFeedbackItemProps) {
  // The prop is read on the first render alone. A later prop under the same key does not overwrite
  // what the server has confirmed here since.
  const [item, setItem] = useState(loaded);
  const { adoption, reply, status } = item;
  // One reading of the clock serves both dates below, so they are worded against the same moment.
  const nowMs = pageClock.now();
  const meta = <span className="qv-feedback-meta">{feedbackMetaLine(item, nowMs)}</span>;
  const repliedAt = formatFeedbackDate(item.repliedAt, nowMs);

  // Undefined changes are allowed: spreading undefined adds nothing, so the item keeps its values,
  // and the parent is still told.
  function confirmed(changes: Partial<FeedbackItem> | undefined): void {
    setItem((shown) => ({ ...shown, ...changes }));
    onChanged();
  }

  // An adoption outranks the status: its tag replaces the status tag, and the meta line moves from
  // the head to below the title. A status without a label falls back to the "received" text.
  return (
    <Card className="qv-feedback-item" role="article">
      <div className="qv-feedback-head">
        {adoption ? (
          <Tag tone="success">{adoptionText(adoption)}</Tag>
        ) : (
          <Tag tone={STATUS_TONES[status]}>
            {t(labelIn(FEEDBACK_STATUS_LABELS, status) ?? 'feedback.mine.received')}
          </Tag>
        )}
        {!adoption && meta}
        {loaded.replyUnread === true && (
          <StatusDot tone="error">{t('feedback.mine.newReply')}</StatusDot>
        )}
      </div>
      <h3>{item.content}</h3>
      {adoption && meta}
      {adoption && <Progress reached={adoptionStepIndex(adoption.stage)} />}
      {reply && (
        <blockquote className="qv-feedback-reply">
          <h4>{t('feedback.mine.team', { date: repliedAt && ` · ${repliedAt}` })}</h4>
          {reply}
        </blockquote>
      )}
      {adoption?.published && showcase && <NicknameChoice id={item.id} adoption={adoption} />}
      <StatusNote item={item} onConfirmed={confirmed} />
    </Card>
  );
}

/**
 * The tag tells just adopted from shipped; a stage in between, such as IN_PROGRESS, still reads as
 * adopted here, and the steps below show the exact place.
 */
function adoptionText({ stage, shippedVersion: version }: FeedbackAdoption): string {
  if (stage !== 'SHIPPED') return t(SHOWCASE_STAGE_LABELS.ADOPTED);
  return version ? t('feedback.status.shippedVersion', { version }) : t('feedback.status.shipped');
}

/**
 * Takes an index into the steps, counted from zero. With reached = 1, steps 0 and 1 are ticked,
 * step 1 is the current one and step 2 stays open; with -1 nothing is ticked or current.
 */
function Progress({ reached }: { reached: number }) {
  return (
    <ol className="qv-feedback-steps" aria-label={t('feedback.mine.progress')}>
      {ADOPTION_STEPS.map((stage, at) => (
        <li key={stage} data-done={at <= reached} aria-current={at === reached && 'step'}>
          <span aria-hidden>{at <= reached && <CheckOutlined />}</span>
          {t(SHOWCASE_STAGE_LABELS[stage])}
        </li>
      ))}
    </ol>
  );
}

function NicknameChoice({ id, adoption }: { id: string; adoption: FeedbackAdoption }) {
  const [isShown, setShown] = useState(adoption.showNickname);
  const { isBusy, run } = useRequest('feedback.settingFailed');
  const choose = (wanted: boolean) =>
    run(async () => {
      // The server's word wins if it is a boolean, even where it differs from the wish; otherwise
      // the wish is taken as done. If the call throws, the next line is not reached and the switch
      // stays where it was.
      const kept = (await api.setFeedbackShowcaseName(id, wanted))?.showNickname;
      setShown(typeof kept === 'boolean' ? kept : wanted);
    });
  return (
    <div className="qv-feedback-last-row">
      <div>
        <b>{t('feedback.mine.showNickname')}</b>
        <Note>
          {isShown
            ? t('feedback.mine.nicknameShown')
            : t('feedback.mine.aliasShown', { name: adoption.alias })}
        </Note>
      </div>
      <Switch
        aria-label={t('feedback.mine.showNickname')}
        checked={isShown}
        disabled={isBusy}
        onChange={choose}
      />
    </div>
  );
}

function StatusNote(props: {
  item: FeedbackItem;
  onConfirmed(changes: Partial<FeedbackItem> | undefined): void;
}) {
  const { item, onConfirmed } = props;
  const { isBusy, run } = useRequest('feedback.actionFailed');
  // The card is changed after the server has replied, not before, so a failed call needs no
  // undoing.
  const answer = (resolved: boolean) =>
    run(async () => onConfirmed(await api.confirmFeedback(item.id, resolved)));

  // Worked out anew from the item on each render, so a merged answer can turn the question into a
  // plain note. Besides 'ask', the value is itself a text key.
  const note = feedbackStatusNote(item);
  if (!note) return null;
  return (
    <div className={item.reply ? 'qv-feedback-last-row' : undefined} aria-live="polite">
      {note === 'ask' ? (
        <>
          <b>{t('feedback.mine.resolvedQ')}</b>
          <Button size="small" disabled={isBusy} onClick={() => answer(true)}>
            {t('feedback.mine.resolved')}
          </Button>
          <Button size="small" disabled={isBusy} onClick={() => answer(false)}>
            {t('feedback.mine.notResolved')}
          </Button>
        </>
      ) : (
        <span className="qv-feedback-meta">{t(note)}</span>
      )}
    </div>
  );
}
