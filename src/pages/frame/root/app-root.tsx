/*
 * Builds the tree around the router's pages. The error boundary encloses the kit's provider and
 * all below it, so a provider that throws ends on the error screen as well, which then has to do
 * without kit, theme and query client. Only the main window gets those last two, toasts and the
 * boot gate. The router comes in from outside, so the place in the pages outlasts the remount that
 * another language causes.
 */
import { QueryClientProvider } from '@tanstack/react-query';
import { App, ConfigProvider } from 'antd';
import enUS from 'antd/locale/en_US';
import zhCN from 'antd/locale/zh_CN';
import { type ReactNode, useSyncExternalStore } from 'react';
import { type DataRouter, RouterProvider } from 'react-router-dom';
import { i18n, type Locale, resolveLocale } from '#shared/text/i18n';
import { useWindowEvent } from '../dom-events';
import { queryClient } from '../query/query-client';
import { BootGate } from '../remote-config/boot-gate';
import { type Areas, AreasContext } from '../routes/areas';
import { HostsAround } from '../routes/hosts';
import { AppThemeProvider } from '../theme/app-theme-provider';
import { BUTTONS, TOASTS } from '../theme/kit-settings';
import { copyFormulaSources } from '../widgets/answer/copied-formulas';
import { BootView } from './boot-view';
import { ErrorBoundary } from './error-boundary';

const KIT_TEXTS: Readonly<Record<Locale, typeof zhCN>> = { 'zh-CN': zhCN, en: enUS };

interface AppRootProps {
  isMainWindow: boolean;
  router: DataRouter;
  areas: Areas;
}

/** Everything that a page window shows. */
export function AppRoot({ isMainWindow, router, areas }: AppRootProps) {
  // The snapshot is the resolved locale, so a change between languages that resolve to the same
  // one redraws nothing.
  const locale = useSyncExternalStore(followLanguage, () => resolveLocale(i18n.language));
  // Once for the whole window, since a page may show hundreds of answers.
  useWindowEvent('copy', copyFormulaSources);
  const pages = (
    <HostsAround at="around the pages">
      <RouterProvider router={router} />
    </HostsAround>
  );
  return (
    <AreasContext value={areas}>
      <ErrorBoundary>
        {/* Components look their texts up while they draw, so another language draws all anew. */}
        <ConfigProvider key={locale} locale={KIT_TEXTS[locale]} button={BUTTONS}>
          {isMainWindow ? <MainWindow>{pages}</MainWindow> : pages}
        </ConfigProvider>
      </ErrorBoundary>
    </AreasContext>
  );
}

function MainWindow({ children }: { children: ReactNode }) {
  return (
    <AppThemeProvider>
      <App message={TOASTS}>
        <QueryClientProvider client={queryClient}>
          <BootGate fallback={<BootView />}>{children}</BootGate>
        </QueryClientProvider>
      </App>
    </AppThemeProvider>
  );
}

/**
 * Stands outside the component to stay the same function: useSyncExternalStore subscribes anew
 * whenever it is given another one.
 */
function followLanguage(onChange: () => void): () => void {
  i18n.on('languageChanged', onChange);
  return () => i18n.off('languageChanged', onChange);
}
