/*
 * Draws an error screen that offers a reload, and a retry where the caller passes one. The address
 * alone tells the main window, with mascot and title bar, from the others, which get a plain sign.
 */
import { isAppRouteHash } from '#shared/app-route';
import { t } from '#shared/text/i18n';
import { TitleBar } from '../layout/title-bar';
import { Hosts } from '../routes/hosts';
import { injectThemeStylesheet } from '../theme/stylesheet';
import { KoiMascot } from '../widgets/koi-mascot';
import './error-screen.css';

interface ErrorScreenProps {
  onRetry?: () => void;
  onReload?: () => void;
}

/**
 * Stands in the whole window when the page in it can't be drawn. Anything may have failed, the theme
 * too, so this leans on as little as possible.
 */
export function ErrorScreen({ onRetry, onReload = () => location.reload() }: ErrorScreenProps) {
  // ErrorBoundary takes AppThemeProvider away with everything else below it, so the screen brings
  // the theme's stylesheet itself.
  injectThemeStylesheet();
  // Needs neither router nor context, since the boundary that shows this screen also stands around
  // the RouterProvider.
  const isMainWindow = isAppRouteHash(location.hash);
  return (
    <div className="qv-error-screen">
      <main>
        {isMainWindow ? (
          <KoiMascot state="xianyu" size={140} />
        ) : (
          <span className="qv-error-screen-sign" aria-hidden>
            ⚠️
          </span>
        )}
        <h1>{t('common.errorBoundary.title')}</h1>
        <p>
          {t('common.errorBoundary.desc')}
          <Hosts at="error text" />
        </p>
        <div className="qv-error-screen-actions">
          {onRetry && (
            <button type="button" onClick={onRetry}>
              {t('common.retry')}
            </button>
          )}
          <button type="button" data-primary onClick={onReload}>
            {t('common.errorBoundary.reloadApp')}
          </button>
          <Hosts at="error screen" />
        </div>
      </main>
      {isMainWindow && <TitleBar />}
    </div>
  );
}
