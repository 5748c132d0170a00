import { useEffect, useState } from 'react';
import { BOOT_SPINNER_DELAY_MS } from '#shared/remote-config/boot';
import { APP_DISPLAY_NAME } from '#shared/text/app-display-name';
import { t } from '#shared/text/i18n';
import { TitleBar } from '../layout/title-bar';
import { pageClock } from '../time/page-clock';
import { LogoMark } from '../widgets/logo-mark';
import './boot-view.css';

/** After a login this view often stands for a moment only, and should not flash. */
const LOGO_DELAY_MS = 100;

/** What the window shows until its first page can be drawn. */
export function BootView() {
  const [elapsedMs] = useState(() => {
    beganAt ??= pageClock.now();
    return pageClock.now() - beganAt;
  });
  useEffect(keepBeginning, []);

  return (
    <div className="qv-boot">
      <TitleBar />
      <main style={{ animationDelay: `${LOGO_DELAY_MS - elapsedMs}ms` }}>
        <LogoMark size={56} />
        <h1>{APP_DISPLAY_NAME}</h1>
        <p role="status" style={{ animationDelay: `${BOOT_SPINNER_DELAY_MS - elapsedMs}ms` }}>
          <span className="qv-boot-spinner" />
          {t('layout.preparing')}
        </p>
      </main>
    </div>
  );
}

/** Several gates show this view one after another. To people it is one screen that began once. */
let beganAt: number | undefined;
let shown = 0;

function keepBeginning(): () => void {
  shown += 1;
  return () => {
    shown -= 1;
    // The next gate's view is there before the next task.
    pageClock.setTimeout(() => {
      if (shown === 0) beganAt = undefined;
    }, 0);
  };
}
