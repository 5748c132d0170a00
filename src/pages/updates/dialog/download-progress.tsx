import { t } from '#shared/text/i18n';
import {
  formatEta,
  formatMegabytes,
  formatSpeed,
  wholePercent,
} from '#shared/updates/download-texts';
import { useUpdateStore } from '../../frame/stores/update-store';
import { ProgressBar } from '../../frame/widgets/meters';

export function DownloadProgress() {
  const { progress, estimate } = useUpdateStore();
  const { percent = 0, transferred = 0, total = 0 } = progress ?? {};
  const sizes = { transferred: formatMegabytes(transferred), total: formatMegabytes(total) };
  const etaSeconds = estimate?.etaSeconds ?? null;
  return (
    <div className="qv-update-progress">
      <div className="qv-update-figures">
        <span>{total > 0 ? t('update.modal.downloaded', sizes) : t('update.modal.preparing')}</span>
        <strong>{`${wholePercent(percent)}%`}</strong>
      </div>
      <ProgressBar fraction={percent / 100} label={t('update.downloading')} />
      <div className="qv-update-figures qv-update-aside">
        <span>{t('update.modal.speed', { speed: formatSpeed(estimate?.speed ?? 0) })}</span>
        <span>
          {etaSeconds === null
            ? t('update.modal.etaCalculating')
            : t('update.modal.eta', { eta: formatEta(etaSeconds) })}
        </span>
      </div>
      <p className="qv-update-hint">{t('update.modal.backgroundHint')}</p>
    </div>
  );
}
