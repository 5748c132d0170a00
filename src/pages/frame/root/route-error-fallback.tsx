import { useEffect } from 'react';
import { useLocation, useNavigate, useRouteError } from 'react-router-dom';
import { t } from '#shared/text/i18n';
import { queryClient } from '../query/query-client';
import { LoadErrorCard } from '../widgets/load-error-card';
import { ErrorScreen } from './error-screen';

function useLoggedRouteError(): void {
  const error = useRouteError();
  useEffect(() => console.error('[RouteErrorFallback] route render error:', error), [error]);
}

/** Stands in place of a route that failed to load or to draw: the same attempt would fail again. */
export function RouteErrorFallback() {
  useLoggedRouteError();
  return <ErrorScreen />;
}

/** Stands in place of a page inside the layout. Its data is the likely cause, so that is read anew. */
export function PageErrorFallback() {
  useLoggedRouteError();
  const navigate = useNavigate();
  const { pathname, search } = useLocation();
  const retry = (): void => {
    queryClient.removeQueries({ type: 'inactive' });
    void navigate({ pathname, search }, { replace: true });
  };
  return (
    <div className="qv-page-error">
      <LoadErrorCard title={t('common.errorBoundary.title')} onRetry={retry} />
    </div>
  );
}
