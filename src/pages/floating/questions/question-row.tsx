import { StarFilled } from '@ant-design/icons';
import { type KeyboardEvent, type MouseEvent, memo, useRef } from 'react';
import { type QaRound, questionTag } from '#shared/interview/qa-round';
import { canEditScreenshotQuestion } from '#shared/screenshot/edit';
import { t } from '#shared/text/i18n';
import { offerExpansion } from '../answer/selection-popup';
import { useLive } from '../live/live-context';
import { activateRound, endEditQuestion, startEditQuestion } from '../live/rounds';
import { selectedText } from '../screen/dom';
import { EditField } from '../screen/edit-field';

const SOURCE_TEXTS = {
  voice: 'floating.questions.sourceVoice',
  manual: 'floating.questions.sourceManual',
  screenshot: 'floating.questions.sourceScreenshot',
} as const;

const BADGES = {
  recognizing: 'floating.questions.badgeRecognizing',
  generating: 'floating.questions.badgeGenerating',
  failed: 'floating.questions.badgeFailed',
  screenshot: 'floating.questions.badgeScreenshot',
  done: 'floating.questions.badgeDone',
} as const;

interface QuestionRowProps {
  round: QaRound;
  number: number;
  isCurrent: boolean;
  isLast: boolean;
  isTabStop: boolean;
  isEdited: boolean;
}

/** An option may hold no control of its own, so the keyboard edits its question with F2. */
export const QuestionRow = memo(function QuestionRow(props: QuestionRowProps) {
  const { round, number, isCurrent, isLast, isTabStop, isEdited } = props;
  const { roundNum, question, thumbnailDataUrl } = round;
  const live = useLive();
  const row = useRef<HTMLDivElement>(null);
  const state = stateOf(round);
  const isScreenshot = round.sourceType === 'screenshot';
  const hasBadge = state !== 'done' || ((isCurrent || isLast) && round.answer !== '');
  const edit = () => isEdited || startEditQuestion(live, round);
  const only = (act: () => unknown) => (event: MouseEvent) => {
    event.stopPropagation();
    act();
  };

  function onKeyDown(event: KeyboardEvent): void {
    if (isEdited || !['Enter', ' ', 'F2'].includes(event.key)) return;
    event.preventDefault();
    if (event.key === 'F2') edit();
    else activateRound(live, roundNum);
  }

  return (
    <div
      ref={row}
      className="qv-question"
      role="option"
      tabIndex={isTabStop ? 0 : -1}
      aria-selected={isCurrent}
      aria-keyshortcuts="F2"
      data-round={roundNum}
      data-state={state}
      data-edited={isEdited}
      onClick={() => isEdited || selectedText() || activateRound(live, roundNum)}
      onDoubleClick={edit}
      onMouseUp={(event) => offerExpansion(live, event)}
      onKeyDown={onKeyDown}
    >
      <span className="qv-question-number" title={t(SOURCE_TEXTS[round.sourceType])}>
        {questionTag(number)}
        {isScreenshot && t('floating.questions.screenshotSuffix')}
      </span>
      {round.isMarked && <StarFilled aria-label={t('floating.keys.mark')} />}
      {thumbnailDataUrl && (
        // biome-ignore lint/a11y/useKeyWithClickEvents: it only enlarges what the row says in words
        <img
          src={thumbnailDataUrl}
          alt={t('floating.questions.thumbLabel')}
          onClick={only(() => live.set({ lightboxSrc: thumbnailDataUrl }))}
        />
      )}
      {isEdited ? (
        <EditField
          label={t('floating.questions.editLabel')}
          initial={question}
          rowsFor={() => 2}
          onEnd={(text) => {
            endEditQuestion(live, text);
            row.current?.focus();
          }}
        >
          {isScreenshot && <small>{t('floating.questions.editShotHint')}</small>}
        </EditField>
      ) : (
        <span className="qv-question-text">
          {question.trim() || (state === 'recognizing' && t('floating.questions.recognizing'))}
        </span>
      )}
      {!isEdited && (
        <span className="qv-question-badges">
          {canEditScreenshotQuestion(round) && (
            <span
              className="qv-question-edit"
              title={t('floating.questions.editShotLabel')}
              aria-hidden
              onClick={only(edit)}
            >
              {t('floating.questions.editShot')}
            </span>
          )}
          {round.uncertain && <span>{t('floating.questions.badgeUncertain')}</span>}
          {hasBadge && <span className="qv-question-state">{t(BADGES[state])}</span>}
        </span>
      )}
    </div>
  );
});

function stateOf({ sourceType, isAnswering, answer, errored }: QaRound): keyof typeof BADGES {
  const isScreenshot = sourceType === 'screenshot';
  if (isAnswering) return isScreenshot && !answer.trim() ? 'recognizing' : 'generating';
  if (errored) return 'failed';
  return isScreenshot ? 'screenshot' : 'done';
}
