import { GUIDE_ANCHORS } from '#shared/guides/anchors';
import { t } from '#shared/text/i18n';
import { useLiveState } from '../live/live-context';
import { useShortcutNames } from './use-shortcut-names';

export function ShortcutBar() {
  const isPaused = useLiveState(({ interviewState }) => interviewState === 'paused');
  const keysOf = useShortcutNames();
  const items = [
    ['markQuestion', 'floating.keys.mark'],
    ['screenshotSelect', 'floating.keys.screenshot'],
    ['togglePause', isPaused ? 'floating.keys.resume' : 'floating.keys.pause'],
    ['toggleFloating', 'floating.keys.toggle'],
  ] as const;
  return (
    <footer className="qv-floating-shortcuts" data-guide={GUIDE_ANCHORS.fwShortcutBar}>
      {items.map(([action, label]) => (
        <span key={action}>
          <kbd>{keysOf(action)}</kbd> {t(label)}
        </span>
      ))}
    </footer>
  );
}
