/*
 * Shows one main question of the report as a card that folds. The header button only calls
 * `onToggle`; whether the card is open is held by the caller and comes back as `expanded`. The
 * body is built only while open: the follow-ups come first, then the passages about the main
 * answer, each of which leaves itself out when it has no text.
 */
import { DownOutlined, UpOutlined } from '@ant-design/icons';
import type { ReportFollowUp, ReportViewCard } from '#shared/practice/report-view';
import { type TextKey, t } from '#shared/text/i18n';
import { joinPresent } from '#shared/text/join-present';
import { twoDigits } from '#shared/time/local-time';
import { Card } from '../../frame/widgets/card';
import { Score } from '../../frame/widgets/score';
import { Tag } from '../../frame/widgets/tag';

/**
 * The card takes its `id` from here, so code that looks for a turn's element should call this too
 * and not spell the id out. Turn 3 gives "practice-turn-3".
 */
export const turnElementId = (mainIndex: number): string => `practice-turn-${mainIndex}`;

/**
 * Null and empty words both give '', without brackets. Callers rely on that being falsy, to put a
 * fallback after `||` or to have `Passage` show nothing.
 */
const quoted = (words: string | null): string => (words ? `「${words}」` : '');

interface ReportTurnCardProps {
  card: ReportViewCard;
  expanded: boolean;
  /**
   * Takes away the dash for a null score as well. When it is off, a score of 0 still counts as a
   * score.
   */
  hideScore: boolean;
  onToggle(): void;
}

export function ReportTurnCard({ card, expanded, hideScore, onToggle }: ReportTurnCardProps) {
  const { mainIndex, question, answer, score, followUps } = card;
  const follow = followUps.length;
  const caption = joinPresent([
    answer === null ? t('practice.skipped') : '',
    follow > 0 ? t('practice.report.followCount', { follow }) : t('practice.report.noFollow'),
  ]);
  return (
    <Card flush id={turnElementId(mainIndex)} className="qv-report-turn">
      <button type="button" aria-expanded={expanded} onClick={onToggle}>
        <span className="qv-report-turn-number">{twoDigits(mainIndex)}</span>
        <span className="qv-report-turn-title">
          <strong>{question}</strong>
          {caption}
        </span>
        {!hideScore && (score === null ? <span>—</span> : <Score value={score} size={18} />)}
        {expanded ? <UpOutlined aria-hidden /> : <DownOutlined aria-hidden />}
      </button>
      {expanded && (
        <div className="qv-report-turn-body">
          {followUps.map((followUp, at) => (
            <FollowUp key={followUp.id} number={at + 1} followUp={followUp} />
          ))}
          <Passage
            label="practice.report.yourAnswer"
            text={quoted(answer) || t('practice.report.questionSkipped')}
          />
          <Passage label="practice.report.comment" text={card.comment} />
          <Passage label="practice.report.better" text={quoted(card.betterAnswer)} stressed />
          <Passage label="practice.report.fromMaterials" text={card.fromYourMaterials} />
        </div>
      )}
    </Card>
  );
}

function FollowUp({ number, followUp }: { number: number; followUp: ReportFollowUp }) {
  const { question, answer, gapLabel } = followUp;
  return (
    <div className="qv-report-follow-up">
      <small>
        {t('practice.followUp')} {number} {gapLabel && <Tag tone="warning">{gapLabel}</Tag>}
      </small>
      <strong>{question}</strong>
      {quoted(answer) || t('practice.report.followSkipped')}
    </div>
  );
}

function Passage({
  label,
  text,
  stressed,
}: {
  label: TextKey;
  text: string | null;
  /**
   * Either true or left out: React omits `data-stressed` when it is undefined, so a style can go
   * by the attribute's presence.
   */
  stressed?: true;
}) {
  if (!text) return null;
  return (
    <div data-stressed={stressed}>
      <small>{t(label)}</small>
      {text}
    </div>
  );
}
