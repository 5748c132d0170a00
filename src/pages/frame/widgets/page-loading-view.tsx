import { t } from '#shared/text/i18n';
import { KoiMascot } from './koi-mascot';
import './states.css';

/** Stands where a page or a list will be once it has loaded. */
export function PageLoadingView({ label, size = 72 }: { label?: string; size?: number }) {
  return (
    <div className="qv-state" role="status">
      <KoiMascot state="acheng" size={size} motion="swim" />
      <p className="qv-state-text">{label ?? t('common.loading')}</p>
    </div>
  );
}
