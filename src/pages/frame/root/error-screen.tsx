import { Button } from 'antd';
import { isAppRouteHash } from '#shared/app-route';
import { t } from '#shared/i18n';
import { KoiMascot } from '../widgets/koi-mascot';
import './error-screen.css';

interface ErrorScreenProps {
  onRetry?: (() => void) | undefined;
  onReload?: () => void;
}

/** Stands in the whole window when the page in it can't be drawn. */
export function ErrorScreen({ onRetry, onReload = () => location.reload() }: ErrorScreenProps) {
  return (
    <main className="qv-error-screen">
      {isAppRouteHash(location.hash) ? (
        <KoiMascot state="xianyu" size={140} />
      ) : (
        <span className="qv-error-screen-sign" aria-hidden>
          ⚠️
        </span>
      )}
      <h1>{t('common.errorBoundary.title')}</h1>
      <p>{t('common.errorBoundary.desc')}</p>
      <div className="qv-error-screen-actions">
        {onRetry && <Button onClick={onRetry}>{t('common.retry')}</Button>}
        <Button type="primary" onClick={onReload}>
          {t('common.errorBoundary.reloadApp')}
        </Button>
      </div>
    </main>
  );
}
