import { ArrowUpOutlined, WarningOutlined } from '@ant-design/icons';
import { t } from '#shared/text/i18n';
import { wholePercent } from '#shared/updates/download-texts';
import { updatePillState } from '#shared/updates/update-texts';
import { usePreferencesStore } from '../frame/stores/preferences-store';
import { isVersionSkipped } from '../frame/stores/update-rules';
import { isOccupied, useUpdateStore } from '../frame/stores/update-store';
import './updates.css';

/** In the title bar: the way back to the dialog, for as long as there is an update. */
export function UpdatePill() {
  const update = useUpdateStore();
  const prefs = usePreferencesStore((store) => store.autoUpdate);
  const { info, progress } = update;
  const skipped = info !== null && isVersionSkipped(prefs, info.version);
  const pill = updatePillState({ ...update, interviewActive: isOccupied(update), skipped });
  if (!pill) return null;

  const failed = pill.tone === 'error';
  return (
    <button
      type="button"
      className="qv-update-pill"
      data-tone={failed ? 'error' : 'info'}
      aria-label={t('update.pill.label', { label: pill.label })}
      title={t('update.pill.title')}
      onClick={update.openModal}
    >
      {failed ? <WarningOutlined aria-hidden /> : <ArrowUpOutlined aria-hidden />}
      {pill.label}
      {pill.tone === 'progress' && progress && (
        <span
          className="qv-update-pill-bar"
          style={{ width: `${wholePercent(progress.percent)}%` }}
        />
      )}
    </button>
  );
}
