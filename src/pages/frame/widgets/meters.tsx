import { clamp } from '#shared/base/clamp';
import type { Tone } from './tone';
import './meters.css';

/** A share from 0 to 1 in whole percent; what lies outside, or is no number, stops at the ends. */
export const toPercent = (fraction: number): number => Math.round(clamp(fraction || 0, 0, 1) * 100);

interface BarProps {
  /** From 0 to 1. */
  fraction: number;
  /** Its name for screen readers; without one they pass over it. */
  label?: string | undefined;
  width?: number | string;
  height?: number;
}

const spoken = (role: 'meter' | 'progressbar', label: string | undefined, percent: number) =>
  label === undefined
    ? { 'aria-hidden': true }
    : {
        role,
        'aria-label': label,
        'aria-valuenow': percent,
        'aria-valuemin': 0,
        'aria-valuemax': 100,
      };

/** How loud it is. The colours span the whole meter, and the level uncovers them. */
export function LevelMeter({ fraction, label, width = 140, height = 8 }: BarProps) {
  const percent = toPercent(fraction);
  return (
    <span className="qv-meter" style={{ width, height }} {...spoken('meter', label, percent)}>
      <span
        className="qv-meter-level"
        style={{ clipPath: `inset(0 ${100 - percent}% 0 0 round 999px)` }}
      />
    </span>
  );
}

/** How far something has come, or how much of the best it has reached. */
export function ProgressBar(props: BarProps & { tone?: Tone }) {
  const { fraction, label, width = '100%', height = 6, tone = 'info' } = props;
  const percent = toPercent(fraction);
  return (
    <span className="qv-meter" style={{ width, height }} {...spoken('progressbar', label, percent)}>
      <span className="qv-meter-progress" data-tone={tone} style={{ width: `${percent}%` }} />
    </span>
  );
}
