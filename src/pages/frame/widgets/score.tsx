import type { ReactNode } from 'react';
import { toPercent } from './meters';
import { Tag } from './tag';
import type { Tone } from './tone';
import './score.css';

/** Interviews are scored out of 10, practices out of 100. */
type ScoreScale = 10 | 100;

/** The colour follows the score as it is, not as it is rounded. */
export function scoreTone(score: number, outOf: ScoreScale = 100): Tone {
  const share = score / outOf;
  if (share >= 0.8) return 'success';
  return share >= 0.6 ? 'warning' : 'error';
}

const scoreText = (score: number, outOf: ScoreScale): string =>
  Number.isNaN(score) ? '—' : score.toFixed(outOf === 10 ? 1 : 0);

interface ScoreProps {
  value: number;
  outOf?: ScoreScale;
  /** In place of the one that the score has by itself. */
  tone?: Tone | undefined;
}

/** A score as a coloured figure of the given size, or as a tag for the column of a list. */
export function Score(props: ScoreProps & { tag?: boolean; size?: number; unit?: string }) {
  const { value, outOf = 100, tone = scoreTone(value, outOf), tag, size, unit } = props;
  const text = unit ? `${scoreText(value, outOf)} ${unit}` : scoreText(value, outOf);
  return tag ? (
    <Tag tone={tone} className="qv-score-tag">
      {text}
    </Tag>
  ) : (
    <span className="qv-score" data-tone={tone} style={{ fontSize: size }}>
      {text}
    </span>
  );
}

export function ScoreRing(props: ScoreProps & { size?: number; caption?: ReactNode }) {
  const { value, outOf = 100, tone = scoreTone(value, outOf), size = 56, caption } = props;
  return (
    <Ring fraction={value / outOf} tone={tone} size={size}>
      <Score value={value} outOf={outOf} tone={tone} size={Math.round(size * 0.29)} />
      {caption && <span className="qv-ring-caption">{caption}</span>}
    </Ring>
  );
}

interface RingProps {
  /** From 0 to 1, clockwise from the top. */
  fraction: number;
  tone: Tone;
  size: number;
  /** In its middle. This is all that screen readers get of it. */
  children?: ReactNode;
}

export function Ring({ fraction, tone, size, children }: RingProps) {
  const percent = toPercent(fraction);
  const stroke = Math.max(3, Math.round(size / 14));
  const circle = { cx: size / 2, cy: size / 2, r: (size - stroke) / 2, strokeWidth: stroke };
  return (
    <span className="qv-ring" data-tone={tone} style={{ width: size, height: size }}>
      <svg width={size} height={size} aria-hidden="true">
        <circle {...circle} className="qv-ring-track" />
        {percent > 0 && <circle {...circle} pathLength={100} strokeDasharray={`${percent} 100`} />}
      </svg>
      {children}
    </span>
  );
}
