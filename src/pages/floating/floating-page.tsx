import { App } from 'antd';
import { useLayoutEffect, useState } from 'react';
import { tryCore } from '../frame/bridge';
import { useShortcutConflictToast } from '../frame/layout/shortcut-conflict-notice';
import { FloatingAppHost } from '../frame/root/floating-app-host';
import { pageClock } from '../frame/time/page-clock';
import { createLive } from './live/live';
import { LiveContext } from './live/live-context';
import { startLive } from './live/start';
import { Screen } from './screen/screen';

/** What the route of the floating window shows. */
export function FloatingPage() {
  return (
    <FloatingAppHost>
      <FloatingView />
    </FloatingAppHost>
  );
}

function FloatingView() {
  const { message } = App.useApp();
  const [live] = useState(() => createLive(pageClock));
  useLayoutEffect(() => startLive(live, message), [live, message]);
  useShortcutConflictToast((path) => tryCore('app:open-route', path));
  return (
    <LiveContext value={live}>
      <Screen />
    </LiveContext>
  );
}
