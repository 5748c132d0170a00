import { useEffect } from 'react';
import { useRouteError } from 'react-router-dom';
import { ErrorScreen } from './error-screen';

/** Stands in place of a route that failed to load or to draw: the same attempt would fail again. */
export function RouteErrorFallback() {
  const error = useRouteError();
  useEffect(() => console.error('[RouteErrorFallback] route render error:', error), [error]);
  return <ErrorScreen />;
}
