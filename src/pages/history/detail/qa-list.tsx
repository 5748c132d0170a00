/*
 * Shows the questions of one interview as cards, with a filter for the marked ones, a picture that
 * can be enlarged and a flag to press. The parent owns the records and the filter; the list itself
 * remembers which pictures failed to load and which link is enlarged. A card is made for each
 * record the filter lets through, and `InSteps` then mounts them ten places at a time. Pressing a
 * flag goes to `interview.toggleMark`, while the card goes on showing whatever mark its record
 * carries.
 */
import { FlagFilled, FlagOutlined } from '@ant-design/icons';
import { Button } from 'antd';
import { type ReactNode, startTransition, useEffect, useState } from 'react';
import type { QaRecord } from '#shared/api/interview';
import { t } from '#shared/text/i18n';
import { clockText } from '#shared/time/local-time';
import { Card } from '../../frame/widgets/card';
import { Chips } from '../../frame/widgets/chips';
import { ImageLightboxSlot } from '../../frame/widgets/image-lightbox';
import { Tag } from '../../frame/widgets/tag';
import { AnswerRevisionHistorySlot } from '../../knowledge/index';
import type { OpenInterview } from './use-interview';
import './qa-list.css';

export type QaFilter = 'all' | 'marked';

/** Most replies come sooner: a wheel that flashes by would only unsettle. */
const SLOW_LINE_MS = 400;

/** More than a window shows. */
const CARDS_AT_ONCE = 10;

const SOURCE_EMOJI: Partial<Record<string, string>> = { screenshot: '📷', manual: '⌨\uFE0F' };
const QUESTION_TYPES = ['algorithm', 'code_reading', 'system_design', 'pattern'] as const;

/**
 * A type outside the list becomes 'other', so an unexpected value can't lead to a text key that
 * doesn't exist: 'pattern' gives `history.detail.questionType.pattern`, 'sql' gives
 * `history.detail.questionType.other`.
 */
function questionTypeLabel(type: string): string {
  return t(`history.detail.questionType.${QUESTION_TYPES.find((one) => one === type) ?? 'other'}`);
}

interface QaListProps {
  interview: OpenInterview;
  qaRecords: QaRecord[];
  filter: QaFilter;
  onFilter(filter: QaFilter): void;
}

export function QaList({ interview, qaRecords, filter, onFilter }: QaListProps) {
  const [expired, setExpired] = useState<string[]>([]);
  // Keeps the link and not the id, so a read that brings new links leaves the open picture alone.
  const [enlarged, setEnlarged] = useState<string>();
  // Under 'marked', a card leaves the list as soon as its record loses the mark.
  const shown = qaRecords.filter(({ isMarked }) => isMarked || filter === 'all');

  // One read brings new links for all pictures, so the whole list of expired ids is cleared at
  // once. If the read fails or a newer one takes over, the placeholders stay and can be pressed
  // again. A picture that still won't load puts its id back through `onError`.
  async function renewLinks(): Promise<void> {
    if (await interview.read().catch(() => false)) setExpired([]);
  }

  function thumbnailOf({ id, sourceType, screenshotThumbnailUrl: link }: QaRecord): ReactNode {
    if (sourceType !== 'screenshot' || !link) return null;
    return expired.includes(id) ? (
      <button type="button" className="qv-qa-picture" data-expired onClick={renewLinks}>
        {t('history.detail.screenshotExpired')}
      </button>
    ) : (
      <button type="button" className="qv-qa-picture" onClick={() => setEnlarged(link)}>
        <img
          src={link}
          alt={t('history.detail.screenshotThumb')}
          onError={() => setExpired((before) => [...before, id])}
        />
      </button>
    );
  }

  // Each keeps its place, whatever the filter hides: a card that moved to another step would begin anew.
  const cards = qaRecords.map(
    (qa, at) =>
      shown.includes(qa) && (
        <QaCard key={qa.id} interview={interview} qa={qa} number={at + 1}>
          {thumbnailOf(qa)}
        </QaCard>
      ),
  );

  return (
    <>
      <Chips
        aria-label={t('history.detail.tabQa')}
        value={filter}
        onChange={onFilter}
        options={[
          { value: 'all', label: t('history.detail.filterAll') },
          { value: 'marked', label: t('history.detail.filterMarked') },
        ]}
      />
      {shown.length === 0 ? (
        <Card variant="dashed" className="qv-qa-none">
          {t(filter === 'marked' ? 'history.detail.noMarked' : 'history.detail.noQa')}
        </Card>
      ) : (
        <div className="qv-qa-list">
          <InSteps key={filter} cards={cards} />
        </div>
      )}
      <ImageLightboxSlot
        src={enlarged}
        alt={t('history.detail.screenshotOriginal')}
        onClose={() => setEnlarged(undefined)}
      />
    </>
  );
}

/** After a long interview, all cards at once would hold the page for seconds. */
function InSteps({ cards }: { cards: readonly ReactNode[] }) {
  // Each level mounts its own ten places and then one more level for the rest: 25 cards come as
  // 10, 10 and 5. A new filter changes the key above, which starts this again from the first ten.
  const [hasRest, setHasRest] = useState(false);
  // The effect runs after this step is on the page, and the transition lets React put presses
  // before the next step.
  useEffect(() => startTransition(() => setHasRest(true)), []);
  const rest = cards.slice(CARDS_AT_ONCE);
  return (
    <>
      {cards.slice(0, CARDS_AT_ONCE)}
      {hasRest && rest.length > 0 && <InSteps cards={rest} />}
    </>
  );
}

/**
 * `number` counts from 1 within the whole interview: the third question stays Q3 even when the
 * filter hides the first two.
 */
interface QaCardProps {
  interview: OpenInterview;
  qa: QaRecord;
  number: number;
  /** Its picture. */
  children: ReactNode;
}

function QaCard({ interview, qa, number, children }: QaCardProps) {
  const { id, questionText, sourceType, questionType, isMarked, createdAt } = qa;
  const Flag = isMarked ? FlagFilled : FlagOutlined;
  const [isMarking, setMarking] = useState(false);

  // `useMarks` reports a failed request itself and still resolves, so the wheel is taken away then
  // too. Until the delay has passed the button takes further presses, which join the change under
  // way.
  async function toggleMark(): Promise<void> {
    setMarking(true);
    await interview.toggleMark(qa);
    setMarking(false);
  }

  return (
    <Card role="article" className="qv-qa" data-marked={isMarked}>
      <span className="qv-qa-number">
        <span aria-hidden>{SOURCE_EMOJI[sourceType] ?? '🎤'}</span> Q{number}
      </span>
      <h2>
        {sourceType === 'screenshot' && questionType && (
          <Tag>{questionTypeLabel(questionType)}</Tag>
        )}
        {questionText}
      </h2>
      <span className="qv-qa-end">
        <time dateTime={createdAt}>{clockText(createdAt)}</time>
        <Button
          type="text"
          size="small"
          icon={<Flag aria-hidden />}
          aria-label={t(isMarked ? 'history.detail.unmark' : 'history.detail.mark')}
          aria-pressed={isMarked}
          loading={isMarking && { delay: SLOW_LINE_MS }}
          onClick={toggleMark}
        />
      </span>
      <div className="qv-qa-body">
        {children}
        <AnswerRevisionHistorySlot
          interviewId={interview.id}
          qaId={id}
          revisionId={qa.currentAnswerRevisionId ?? null}
          question={questionText}
          answer={qa.aiAnswer}
        />
      </div>
    </Card>
  );
}
