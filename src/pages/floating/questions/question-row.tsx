import { StarFilled } from '@ant-design/icons';
import { type KeyboardEvent, type MouseEvent, memo, useRef } from 'react';
import { type QaRound, questionTag } from '#shared/interview/qa-round';
import { canEditScreenshotQuestion } from '#shared/screenshot/edit';
import { t } from '#shared/text/i18n';
import { dropSelection, offerExpansion } from '../answer/selection-popup';
import { useLive } from '../live/live-context';
import { activateRound, draftQuestion, endEditQuestion, startEditQuestion } from '../live/rounds';
import { selectedText } from '../screen/dom';
import { EditField } from '../screen/edit-field';
import { rowRole } from '../screen/list-roles';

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
  listHasField: boolean;
}

/** An option may hold no control of its own, so F2 edits its question and V enlarges its picture. */
export const QuestionRow = memo(function QuestionRow(props: QuestionRowProps) {
  const { round, number, isCurrent, isLast, isTabStop, isEdited, listHasField } = props;
  const { roundNum, question, thumbnailDataUrl } = round;
  const live = useLive();
  const row = useRef<HTMLDivElement>(null);
  const state = stateOf(round);
  const isScreenshot = round.sourceType === 'screenshot';
  const hasBadge = state !== 'done' || ((isCurrent || isLast) && round.answer !== '');
  const edit = () => startEditQuestion(live, round);
  const enlarge = () => live.set({ lightboxSrc: thumbnailDataUrl });
  const only = (act: () => unknown) => (event: MouseEvent) => {
    event.stopPropagation();
    act();
  };

  function onKeyDown(event: KeyboardEvent): void {
    const { key, metaKey, ctrlKey, altKey } = event;
    if (isEdited) return;
    if (key === 'F2') edit();
    else if (key === 'Enter' || key === ' ') activateRound(live, roundNum);
    else if (key.toLowerCase() === 'v' && thumbnailDataUrl && !metaKey && !ctrlKey && !altKey)
      enlarge();
    else return;
    event.preventDefault();
  }

  return (
    // biome-ignore lint/a11y/noStaticElementInteractions: its role is spread in
    <div
      ref={row}
      className="qv-question"
      {...rowRole(listHasField, isCurrent)}
      tabIndex={isTabStop ? 0 : -1}
      aria-keyshortcuts={thumbnailDataUrl ? 'F2 V' : 'F2'}
      data-selected={isCurrent}
      data-round={roundNum}
      data-state={state}
      data-source={round.sourceType}
      data-edited={isEdited}
      onClick={() => isEdited || selectedText() || activateRound(live, roundNum)}
      onMouseDown={dropSelection}
      // A double click is meant to correct the question, though it selects a word, too.
      onMouseUp={(event) => event.detail > 1 || offerExpansion(live, event)}
      onKeyDown={onKeyDown}
    >
      <span className="qv-question-number" title={t(SOURCE_TEXTS[round.sourceType])}>
        {questionTag(number)}
        {isScreenshot && t('floating.questions.screenshotSuffix')}
      </span>
      {round.isMarked && <StarFilled aria-label={t('floating.keys.mark')} />}
      {thumbnailDataUrl && (
        // biome-ignore lint/a11y/useKeyWithClickEvents: the row takes the key
        <img
          src={thumbnailDataUrl}
          alt={t('floating.questions.thumbLabel')}
          onClick={only(enlarge)}
        />
      )}
      {isEdited ? (
        <EditField
          label={t('floating.questions.editLabel')}
          initial={question}
          rowsFor={() => 2}
          onChange={(text) => draftQuestion(live, text)}
          onEnd={(text) => {
            endEditQuestion(live, text);
            row.current?.focus();
          }}
        >
          {isScreenshot && <small>{t('floating.questions.editShotHint')}</small>}
        </EditField>
      ) : (
        <span className="qv-question-text">
          <bdi>
            {question.trim() || (state === 'recognizing' && t('floating.questions.recognizing'))}
          </bdi>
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
