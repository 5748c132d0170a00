/*
 * Lists the expansions that belong to a round, each as a card that can be folded, copied and
 * removed. ExpansionCards picks the cards out of the live state, Card draws the head and changes
 * the state through the card's id, and CardBody draws the text while the card is unfolded. Like
 * the answer itself, a card whose text is held by a selection is drawn from its frozen copy.
 */
import { CloseOutlined, CopyOutlined, DownOutlined } from '@ant-design/icons';
import { memo } from 'react';
import { useShallow } from 'zustand/shallow';
import type { QaRound } from '#shared/interview/qa-round';
import { splitAnswerReferences } from '#shared/knowledge/answer-references';
import { t } from '#shared/text/i18n';
import { isWithin } from '../../frame/dom-events';
import { AigcBadge } from '../../frame/widgets/aigc-badge';
import { MemoMarkdown } from '../../frame/widgets/answer/memo-markdown';
import { Tag } from '../../frame/widgets/tag';
import {
  AnswerReferencesSection,
  expansionSourceTitlesLoader,
  KnowledgeSourcesSlot,
} from '../../knowledge/index';
import { changeCard, isCardOf, removeCard } from '../live/expansions';
import { useLive, useLiveState } from '../live/live-context';
import { pressText } from '../live/selection';
import type { ExpansionCard } from '../live/state';
import { copyGenerated } from '../live/toast';
import { QuietButton } from '../screen/quiet-button';
import { expansionLook } from './expansion-actions';
import './expansions.css';

export function ExpansionCards({ round }: { round: QaRound }) {
  // The filter builds a new array on each call. useShallow compares the elements instead, so state
  // changes that leave these cards alone don't draw the list again.
  const cards = useLiveState(
    useShallow((state) => state.cards.filter((card) => isCardOf(round, card))),
  );
  return cards.map((card) => <Card key={card.id} card={card} />);
}

/**
 * Compares the card by reference: while one card grows, the others are skipped. A change therefore
 * has to put a new object into the state, as one made in place would not show.
 */
const Card = memo(function Card({ card }: { card: ExpansionCard }) {
  // These come from the live card, not the frozen one, so the copy button takes the newest content
  // even while a selection holds older text below.
  const { id, content, collapsed, errored = false, isGenerating } = card;
  const live = useLive();
  const { icon, label } = expansionLook(card.action);
  return (
    <article className="qv-expansion" data-errored={errored}>
      <div className="qv-expansion-head">
        <QuietButton
          className="qv-expansion-toggle"
          icon={icon}
          aria-expanded={!collapsed}
          onClick={() => changeCard(live, id, { collapsed: !collapsed })}
        >
          {label}
        </QuietButton>
        {!errored && <AigcBadge compact />}
        <span className="qv-expansion-concept">{`「${card.conceptText}」`}</span>
        {isGenerating && <Tag tone="info">{t('floating.answer.generating')}</Tag>}
        {!isGenerating && !errored && content && (
          <QuietButton
            icon={<CopyOutlined />}
            label={t('floating.answer.copyExpansion')}
            onClick={() => copyGenerated(live, content, t('floating.window.copied'))}
          />
        )}
        <QuietButton
          icon={<CloseOutlined />}
          label={t('floating.answer.removeExpansion')}
          onClick={() => removeCard(live, id)}
        />
        <DownOutlined aria-hidden rotate={collapsed ? -90 : 0} />
      </div>
      {!collapsed && <CardBody card={card} />}
    </article>
  );
});

/**
 * Folding a card unmounts this, along with any state kept inside it.
 */
function CardBody({ card }: { card: ExpansionCard }) {
  const live = useLive();
  const interviewId = useLiveState((state) => state.interviewId);
  const frozen = useLiveState((state) => state.frozen?.card);
  // Only the card with the frozen id stands still. If "a" is frozen, "a" shows its frozen copy
  // while "b" goes on growing.
  const shown = frozen?.id === card.id ? frozen : card;
  // Taken from the shown copy, so the ids used to load sources belong to the text on screen.
  const { isGenerating, resultId, parentQaId, parentAnswerRevisionId } = shown;
  const { body, references } = splitAnswerReferences(shown.content);
  // The left button is 0 and therefore falsy, so pressText runs for left presses outside buttons
  // and for no others. The press then bubbles up to the pane, whose handler calls pressText once
  // more without a card. Titles need just the resultId, the sources slot also both parent ids.
  return (
    // biome-ignore lint/a11y/noStaticElementInteractions: it only keeps its text still under the pointer
    <div
      className="qv-expansion-body"
      onMouseDown={({ button, target }) =>
        button || isWithin(target, 'button') || pressText(live, card)
      }
    >
      <MemoMarkdown content={body} complete={!isGenerating} cursor={isGenerating} />
      <AnswerReferencesSection
        references={references}
        loadTitles={resultId ? expansionSourceTitlesLoader(interviewId, resultId) : undefined}
      />
      {resultId && parentQaId && parentAnswerRevisionId && (
        <KnowledgeSourcesSlot interviewId={interviewId} expansionId={resultId} />
      )}
    </div>
  );
}
