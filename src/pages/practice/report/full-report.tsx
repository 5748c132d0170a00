/*
 * Lays out a finished report: scores, weak spot, most important fix, strengths, further fixes and
 * a card for each question. The kind of `headline` picks the score display, and a first practice
 * gets no figures anywhere. `useOpenCards` holds which question cards are expanded. The cards
 * toggle themselves through it, while the fix and the weak spot use its `jumpTo` to open a
 * question and move there.
 */
import { Button } from 'antd';
import { useState } from 'react';
import { flushSync } from 'react-dom';
import { lowestScoredCard, type ReportView, type WeakSpot } from '#shared/practice/report-view';
import type { ResultHeadline } from '#shared/practice/score-band';
import { t } from '#shared/text/i18n';
import { usePrefersReducedMotion } from '../../frame/hooks/use-reduced-motion';
import { AigcReportBar } from '../../frame/widgets/aigc-notices';
import { Card } from '../../frame/widgets/card';
import { Note } from '../../frame/widgets/note';
import { Section } from '../../frame/widgets/page';
import { CareerAskCard } from '../cards/career-ask-card';
import { InterviewRatingCard } from '../cards/rating-card';
import { FirstPracticeCard, OverallScoreRing, ReportDimensionsCard } from './score-cards';
import { ReportTurnCard, turnElementId } from './turn-card';

interface FullReportProps {
  sessionId: string;
  view: ReportView;
  headline: ResultHeadline;
  /** For a report that names no previous score. */
  listDelta: number | null;
  /**
   * Null leaves the weak spot's card out.
   */
  weak: WeakSpot | null;
  /** None until the list of practices has answered. */
  onPracticeWeak: (() => void) | undefined;
}

export function FullReport({
  sessionId,
  view,
  headline,
  listDelta,
  weak,
  onPracticeWeak,
}: FullReportProps) {
  const { open, toggle, jumpTo } = useOpenCards(view);
  // The same flag goes to the weak spot and to each question card, so that no figure slips through
  // beside a headline without scores.
  const hideScores = headline.kind === 'first';
  const { topImprovement: fix } = view;
  // Null stands for a fix that belongs to no question; it is shown without the link.
  const fixIndex = fix?.mainIndex ?? null;

  // A 'scored' headline brings the ring's other props itself, while a 'legacy' one has its delta
  // taken from the list of practices.
  return (
    <>
      <AigcReportBar />
      <div className="qv-report-scores">
        {headline.kind === 'first' && <FirstPracticeCard comment={headline.comment} />}
        {headline.kind === 'scored' && <OverallScoreRing score={view.overall} {...headline} />}
        {headline.kind === 'legacy' && <OverallScoreRing score={view.overall} delta={listDelta} />}
        <ReportDimensionsCard view={view} kind={headline.kind} />
      </div>
      {weak && (
        <WeakSpotCard
          weak={weak}
          hideScores={hideScores}
          onJump={jumpTo}
          onPractice={onPracticeWeak}
        />
      )}
      {fix && (
        <Card
          className="qv-report-fix"
          title={t('practice.report.topFix')}
          extra={
            fixIndex !== null && (
              <Button type="link" size="small" onClick={() => jumpTo(fixIndex)}>
                {t('practice.report.goToQuestion', { mainIndex: fixIndex })}
              </Button>
            )
          }
        >
          <strong>{fix.title}</strong>
          <p>{fix.detail}</p>
        </Card>
      )}
      <div className="qv-report-lists">
        <Points title={t('practice.report.strengths')} points={view.strengths} />
        <Points title={t('practice.report.nextFixes')} points={view.secondary} />
      </div>
      <Section
        title={t('practice.report.perQuestion')}
        actions={<Note>{t('practice.report.perQuestionNote')}</Note>}
      >
        {view.cards.map((card) => (
          <ReportTurnCard
            key={card.id}
            card={card}
            expanded={open.includes(card.mainIndex)}
            hideScore={hideScores}
            onToggle={() => toggle(card.mainIndex)}
          />
        ))}
      </Section>
      <CareerAskCard />
      <InterviewRatingCard interviewId={sessionId} kind="PRACTICE" />
      <Note>{t('practice.report.aiDisclaimer')}</Note>
    </>
  );
}

/** The weakest question is open at first. */
function useOpenCards({ cards }: ReportView) {
  const isStill = usePrefersReducedMotion();
  // The function runs for the first render only, so a later `view` doesn't close what the user has
  // opened. Where no card is found, the list holds a lone undefined, which matches no question.
  const [open, setOpen] = useState(() => [lowestScoredCard(cards)?.mainIndex]);
  return {
    open,
    // With [2] open, toggling 3 gives [2, 3], and toggling 2 after that gives [3].
    toggle: (mainIndex: number): void =>
      setOpen(
        open.includes(mainIndex) ? open.filter((one) => one !== mainIndex) : [...open, mainIndex],
      ),
    jumpTo(mainIndex: number): void {
      // The card has to be expanded in the DOM before it is measured and scrolled to; a plain
      // `setOpen` would render only after this handler. A question already open gets into the list
      // twice, and `toggle` filters out both.
      flushSync(() => setOpen([...open, mainIndex]));
      const card = document.getElementById(turnElementId(mainIndex));
      // Focus moves to the card's first button for keyboard users, without a scroll of its own
      // that would compete with the next line.
      card?.querySelector('button')?.focus({ preventScroll: true });
      // Who prefers reduced motion is taken there in one step.
      card?.scrollIntoView({ behavior: isStill ? 'instant' : 'smooth', block: 'start' });
    },
  };
}

interface WeakSpotCardProps {
  weak: WeakSpot;
  hideScores: boolean;
  onJump(mainIndex: number): void;
  /**
   * While unset, the button stays in sight but is disabled.
   */
  onPractice: (() => void) | undefined;
}

/**
 * Names the weakest dimension and lists the questions that show it. Each question is a button that
 * jumps to its card; the long text is repeated in `title`.
 */
function WeakSpotCard({ weak, hideScores, onJump, onPractice }: WeakSpotCardProps) {
  const dim = weak.label;
  return (
    <Card variant="next" className="qv-report-weak">
      <div>
        <div>
          <small>{t('practice.report.weakTitle')}</small>
          <h2 className="qv-card-title">{t('practice.report.weakest', { dim })}</h2>
          {weak.note && <p>{weak.note}</p>}
        </div>
        <Button type="primary" disabled={!onPractice} onClick={() => onPractice?.()}>
          {t('practice.report.practiceWeak', { dim })}
        </Button>
      </div>
      <ul>
        {weak.turns.map(({ mainIndex, question, score }) => (
          <li key={mainIndex}>
            <button
              type="button"
              className="qv-text-button"
              title={question}
              onClick={() => onJump(mainIndex)}
            >
              {question}
            </button>
            {!hideScores && <b>{score}</b>}
          </li>
        ))}
      </ul>
    </Card>
  );
}

/**
 * An empty list keeps its card and says so in a note, so the two lists stay side by side.
 */
function Points({ title, points }: { title: string; points: readonly string[] }) {
  return (
    <Card title={title}>
      {points.length === 0 && <Note>{t('practice.report.none')}</Note>}
      {points.length > 0 && (
        <ul>
          {points.map((point) => (
            <li key={point}>{point}</li>
          ))}
        </ul>
      )}
    </Card>
  );
}
