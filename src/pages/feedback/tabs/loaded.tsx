import { type ReactNode, useEffect, useState } from 'react';
import { type TextKey, t } from '#shared/text/i18n';
import { LoadErrorCard } from '../../frame/widgets/load-error-card';
import '../../frame/widgets/states.css';

type View<Data> = { kind: 'loading' } | { kind: 'failed' } | { kind: 'ready'; data: Data };

interface LoadedProps<Data> {
  /** The same function each time. */
  load(): Promise<Data>;
  failure: TextKey;
  children(data: Data): ReactNode;
}

/**
 * A tab's list, read anew whenever the tab is shown and dropped with it. No query: nothing of it is
 * to be kept, and the error screen has no cache.
 */
export function Loaded<Data>({ load, failure, children }: LoadedProps<Data>) {
  const [view, setView] = useState<View<Data>>({ kind: 'loading' });
  const isLoading = view.kind === 'loading';

  useEffect(() => {
    if (!isLoading) return;
    load().then(
      (data) => setView({ kind: 'ready', data }),
      () => setView({ kind: 'failed' }),
    );
  }, [isLoading, load]);

  if (view.kind === 'ready') return children(view.data);
  if (view.kind === 'failed') {
    return <LoadErrorCard title={t(failure)} onRetry={() => setView({ kind: 'loading' })} />;
  }
  return (
    <p className="qv-state-text" role="status">
      {t('feedback.loading')}
    </p>
  );
}

export function Nothing({ title, hint }: { title: TextKey; hint?: TextKey }) {
  return (
    <div className="qv-state">
      <h3 className="qv-state-title">{t(title)}</h3>
      {hint && <p className="qv-state-text">{t(hint)}</p>}
    </div>
  );
}
