import { App } from 'antd';
import { useEffect, useState } from 'react';
import { t } from '#shared/text/i18n';
import { Timer } from '#shared/time/timer';
import { core } from '../../frame/bridge';
import { useLatest } from '../../frame/hooks/use-latest';
import { useUpdateStore } from '../../frame/stores/update-store';
import { pageClock } from '../../frame/time/page-clock';
import { checkResult, type Toast } from './about-model';

const ABOUT_CHECK_TIMEOUT_MS = 15_000;

/** A check that the user asked for ends in one toast, unlike those that run by themselves. */
export function useOwnCheck(runningVersion: string | undefined) {
  const { message } = App.useApp();
  const [checking, setChecking] = useState(false);
  const version = useLatest(runningVersion);

  useEffect(() => {
    if (!checking) return;
    let awaited = true;
    const finish = (toast: Toast | undefined): void => {
      if (!awaited) return;
      awaited = false;
      setChecking(false);
      if (toast) void message.open(toast);
    };
    const fail = (content: string): void => finish({ type: 'error', content });

    const timer = new Timer(pageClock);
    timer.set(ABOUT_CHECK_TIMEOUT_MS, () => fail(t('update.about.checkTimeout')));
    const endWatching = useUpdateStore.subscribe(({ stage }, before) => {
      if (before.stage !== 'checking' || stage === 'checking') return;
      // A download may begin in the same breath, and then the toast says so.
      timer.set(0, () => finish(checkResult(useUpdateStore.getState(), version())));
    });
    core()
      .invoke('update:check')
      .then(
        ({ ok }) => ok || fail(t('update.about.checkFailed')),
        () => fail(t('update.about.checkFailedNetwork')),
      );

    return () => {
      awaited = false;
      timer.clear();
      endWatching();
    };
  }, [checking, message, version]);

  return { checking, check: () => setChecking(true) };
}
