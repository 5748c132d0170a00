/*
 * Draws the score parts of a practice report from props alone, with no state of its own. There is
 * a ring with the overall score, a card for a first practice that has words but no number, and a
 * card that lists the dimensions. In the last, `kind` settles for the whole list whether a row
 * draws its score as band segments or as a bar out of 100. A null score passes through to the row,
 * which decides how to show it.
 */
import { Tooltip } from 'antd';
import type { ReportDimension, ReportView } from '#shared/practice/report-view';
import {
  type ResultHeadline,
  SCORE_BAND_SEGMENTS,
  scoreBandFill,
} from '#shared/practice/score-band';
import { t } from '#shared/text/i18n';
import { AigcBadge } from '../../frame/widgets/aigc-badge';
import { Card } from '../../frame/widgets/card';
import { ProgressBar } from '../../frame/widgets/meters';
import { Note } from '../../frame/widgets/note';
import { ScoreRing } from '../../frame/widgets/score';
import { Tag } from '../../frame/widgets/tag';
import type { Tone } from '../../frame/widgets/tone';

interface OverallScoreRingProps {
  score: number;
  /** Against the practice before. */
  delta: number | null;
  comment?: string;
}

/**
 * A `delta` of null hides the comparison, while 0 still shows it, as a plain 0. Only a rise needs
 * its sign added: 5 reads "+5", and -3 already has its minus. `data-sign` is then 1 or -1, so
 * styles can tell the direction without reading the text.
 */
export function OverallScoreRing({ score, delta, comment }: OverallScoreRingProps) {
  return (
    <Card className="qv-report-overall">
      <ScoreRing value={score} size={124} tone="info" caption={t('practice.report.overallOf100')} />
      {comment && <strong>{comment}</strong>}
      <div>
        <AigcBadge kind="score" />
        {delta !== null && (
          <span>
            {t('practice.report.vsLast')}{' '}
            <b data-sign={Math.sign(delta)}>{delta > 0 ? `+${delta}` : delta}</b>
          </span>
        )}
      </div>
    </Card>
  );
}

export function FirstPracticeCard({ comment }: { comment: string }) {
  return (
    <Card className="qv-report-first">
      <Tag tone="warning">{t('practice.report.firstTag')}</Tag>
      <strong>{comment}</strong>
      <Note>{t('practice.report.firstNote')}</Note>
      <AigcBadge />
    </Card>
  );
}

export function ReportDimensionsCard({
  view,
  kind,
}: {
  view: ReportView;
  /**
   * 'legacy' switches the rows to bars and drops the note about skipping. 'first' changes only the
   * wording of that note.
   */
  kind: ResultHeadline['kind'];
}) {
  const { dimensions, notAssessedNote, notes } = view;
  const skipNote =
    kind === 'first' ? 'practice.report.skipNotScoredFirst' : 'practice.report.skipNotScored';
  return (
    <Card
      title={t('practice.report.dimensions')}
      extra={<Note>{t('practice.report.dimensionsNote')}</Note>}
    >
      <ul className="qv-report-dimensions">
        {dimensions.map((dimension) => (
          <DimensionRow key={dimension.key} dimension={dimension} inBands={kind !== 'legacy'} />
        ))}
      </ul>
      {kind !== 'legacy' && <Note>{t(skipNote)}</Note>}
      {notAssessedNote && <Note>{t('practice.report.notEvaluated') + notAssessedNote}</Note>}
      {notes.map((note) => (
        <Note key={note}>{note}</Note>
      ))}
    </Card>
  );
}

function DimensionRow({ dimension, inBands }: { dimension: ReportDimension; inBands: boolean }) {
  // The tooltip has the note first, then each piece of evidence on a line of its own; `filter`
  // drops a missing note.
  const { label, score, text, evidence, note } = dimension;
  // The row has room only for the beginning of a note.
  const whole = [note, ...evidence.map((words) => `「${words}」`)].filter(Boolean).join('\n');
  // With neither note nor evidence `whole` is empty, so antd opens no tooltip and the row stays
  // out of the tab order. Otherwise the row must be focusable, or the 'focus' trigger could not
  // work from the keyboard.
  return (
    <Tooltip
      title={whole}
      classNames={{ root: 'qv-report-dimension-tip' }}
      trigger={['hover', 'focus']}
      placement="topLeft"
    >
      <li tabIndex={whole ? 0 : undefined}>
        <strong>{label}</strong>
        {inBands ? (
          <BandSegments score={score} />
        ) : (
          <span className="qv-report-bar">
            <ProgressBar
              fraction={(score ?? 0) / 100}
              tone={dimensionTone(score ?? 0)}
              width={112}
            />
            {score === null ? text : <b>{text}</b>}
          </span>
        )}
        <span className="qv-report-dimension-note">{note || evidence[0]}</span>
      </li>
    </Tooltip>
  );
}

function BandSegments({ score }: { score: number | null }) {
  const filled = scoreBandFill(score);
  if (filled === null) return <span className="qv-report-band">—</span>;
  // Segments count from 0, so a fill of 2 marks segments 0 and 1. A fill of 0 still draws the
  // segments, all unfilled; only null gives the dash.
  return (
    <span className="qv-report-band" role="img" aria-label={`${filled} / ${SCORE_BAND_SEGMENTS}`}>
      {[...Array(SCORE_BAND_SEGMENTS).keys()].map((segment) => (
        <span key={segment} data-filled={segment < filled} />
      ))}
    </span>
  );
}

/**
 * Both limits belong to the better tone: 75 is 'success', 74 and 60 are 'info', 59 is 'warning'. A
 * null score comes in as 0.
 */
function dimensionTone(score: number): Tone {
  if (score >= 75) return 'success';
  return score >= 60 ? 'info' : 'warning';
}
