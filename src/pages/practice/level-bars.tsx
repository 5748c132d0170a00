import { t } from '#shared/text/i18n';
import { toPercent } from '../frame/widgets/meters';
import './level-bars.css';

/** Uneven heights make a row of bars read as a voice. */
const SHAPES = {
  test: { count: 16, unlit: 2, lit: (bar: number) => 4 + ((bar * 5) % 9) },
  session: { count: 18, unlit: 3, lit: (bar: number) => 5 + ((bar * 7) % 11) },
};

/** How loud the microphone is, from 0 to 1. */
export function LevelBars({ level, shape }: { level: number; shape: keyof typeof SHAPES }) {
  const { count, unlit, lit } = SHAPES[shape];
  const litCount = Math.round(level * count);
  return (
    // biome-ignore lint/a11y/useSemanticElements: the browser's own meter can't be drawn as bars
    <span
      className="qv-practice-bars"
      role="meter"
      aria-label={t('practice.micVolume')}
      aria-valuemin={0}
      aria-valuemax={100}
      aria-valuenow={toPercent(level)}
    >
      {[...Array(count).keys()].map((bar) => (
        <span
          key={bar}
          data-lit={bar < litCount}
          style={{ height: bar < litCount ? lit(bar) : unlit }}
        />
      ))}
    </span>
  );
}
