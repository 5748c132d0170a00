/*
 * Renders a finished interview report: overall score, four dimensions, summary, strengths,
 * weaknesses and suggestions. It also gives the placeholder for the score card, built from the
 * same list of dimensions and the same class names so that the two match. Scores pass through
 * readScore first, and where that yields null a dash is shown in place of a number.
 */
import type { InterviewReport, ReviewDimension, ReviewItem } from '#shared/api/interview';
import { formatScore, readScore } from '#shared/interview/score';
import { text } from '#shared/resumes/fields';
import { type TextKey, t } from '#shared/text/i18n';
import { AigcReportBar } from '../../frame/widgets/aigc-notices';
import { Card } from '../../frame/widgets/card';
import { KoiMascot } from '../../frame/widgets/koi-mascot';
import { Bone } from '../../frame/widgets/list';
import { ProgressBar } from '../../frame/widgets/meters';
import { Score } from '../../frame/widgets/score';

/**
 * Sets the order on the card and pairs each field of dimensionScores with its label.
 */
const DIMENSIONS: [ReviewDimension, TextKey][] = [
  ['technicalDepth', 'history.report.techDepth'],
  ['expressionClarity', 'history.report.clarity'],
  ['projectExperience', 'history.report.project'],
  ['logicalThinking', 'history.report.logic'],
];

const NO_SCORE = '—';

export function ReviewReport({ report, isFresh }: { report: InterviewReport; isFresh: boolean }) {
  const { overallScore, dimensionScores, summary, strengths, weaknesses, suggestions } = report;
  // Parts of the report may be missing: the lists then leave out their whole card, while the
  // summary card is always there. Repeated suggestions are shown once, which also keeps the keys
  // unique, as each suggestion is its own key.
  return (
    <>
      <AigcReportBar />
      <Card className="qv-review-scores">
        {isFresh && <KoiMascot state="acheng" motion="leap" size={80} />}
        <div className="qv-review-overall">
          <ReviewScore given={overallScore} size={44} />
          {t('history.report.overall')}
        </div>
        {DIMENSIONS.map(([dimension, name]) => {
          // The null is kept apart from 0 for the text, but both leave the bar empty. A score of
          // 80 fills it to 0.8.
          const score = readScore(dimensionScores?.[dimension]);
          return (
            <div key={dimension} className="qv-review-dimension">
              {t(name)}
              <strong>{score === null ? NO_SCORE : formatScore(score)}</strong>
              <ProgressBar fraction={(score ?? 0) / 100} height={4} />
            </div>
          );
        })}
      </Card>
      <Card title={t('history.report.summary')}>
        <p className="qv-review-text">{text(summary)}</p>
      </Card>
      <Answers title={t('history.report.highlights')} items={strengths ?? []} />
      <Answers title={t('history.report.weak')} items={weaknesses ?? []} />
      {suggestions && suggestions.length > 0 && (
        <Card title={t('history.report.improvements')}>
          <ul className="qv-review-text">
            {[...new Set(suggestions)].map((suggestion) => (
              <li key={suggestion}>{text(suggestion)}</li>
            ))}
          </ul>
        </Card>
      )}
    </>
  );
}

/** The shape of the scores to come. */
export function ScoreCardBones() {
  // Hidden from screen readers, since the bones say nothing; whoever shows them has to announce
  // the waiting.
  return (
    <div className="qv-review-scores" aria-hidden>
      <div className="qv-review-overall">
        <Bone width={84} height={52} radius={16} />
      </div>
      {DIMENSIONS.map(([dimension]) => (
        <div key={dimension} className="qv-review-dimension">
          <Bone width={64} height={12} />
          <Bone height={4} />
        </div>
      ))}
    </div>
  );
}

function Answers({ title, items }: { title: string; items: ReviewItem[] }) {
  // Without this a heading would stand over an empty list.
  if (items.length === 0) return null;
  // Each entry shows its question, score and comment; the suggestion line appears only if there is
  // one.
  return (
    <Card title={title}>
      <ul className="qv-review-answers">
        {items.map(({ question, score, comment, suggestion }, at) => (
          // biome-ignore lint/suspicious/noArrayIndexKey: a question may have been asked twice, and the list never changes
          <li key={at}>
            <h3>{text(question)}</h3>
            <ReviewScore given={score} size={17} />
            <p className="qv-review-comment">{text(comment)}</p>
            {suggestion && (
              <p>{t('history.report.suggestion', { suggestion: text(suggestion) })}</p>
            )}
          </li>
        ))}
      </ul>
    </Card>
  );
}

/**
 * Used for the overall score and for single answers, with size setting the height of the number
 * and of the dash alike.
 */
function ReviewScore({ given, size }: { given: number | null | undefined; size: number }) {
  const score = readScore(given);
  // Scores out of 100 are shown out of 10, so 85 becomes 8.5. The test is against null, so a score
  // of 0 is shown as a score and not as a dash.
  if (score !== null) return <Score value={score / 10} outOf={10} size={size} />;
  return (
    <span className="qv-review-comment" style={{ fontSize: size }}>
      {NO_SCORE}
    </span>
  );
}
