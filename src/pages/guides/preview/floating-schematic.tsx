/*
 * Draws a small picture of the floating window and highlights the part that the current step is
 * about. Each tile's region serves as its grid area, its React key and the name compared with the
 * active hotspot.
 */
import { renderGuideText } from '#shared/guides/copy';
import type { GuideHotspot } from '#shared/guides/registry';
import { t } from '#shared/text/i18n';
import { useGuideEnv } from '../guide-env';

/** The floating window as a few tiles, for somebody who has never seen it. */
export function FloatingSchematic({ active }: { active: GuideHotspot | undefined }) {
  const { copy } = useGuideEnv();
  const tiles: [region: GuideHotspot | 'status', text: string][] = [
    ['status', t('guide.schematic.status')],
    ['help', '?'],
    ['transcript', t('guide.schematic.transcript')],
    ['questions', t('guide.schematic.questions')],
    ['answer', t('guide.schematic.answer')],
    ['bottom', renderGuideText(t('guide.schematic.keysLine'), copy)],
  ];
  // The hotspot 'window' fits no tile and marks the whole frame instead. Screen readers pass over
  // the picture.
  return (
    <div className="qv-guide-schematic" data-active={active === 'window'} aria-hidden>
      {tiles.map(([region, text]) => (
        <div key={region} style={{ gridArea: region }} data-active={region === active}>
          <span>{text}</span>
        </div>
      ))}
    </div>
  );
}
