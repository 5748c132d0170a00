import { QueryClientProvider } from '@tanstack/react-query';
import { App, ConfigProvider } from 'antd';
import enUS from 'antd/locale/en_US';
import zhCN from 'antd/locale/zh_CN';
import { useSyncExternalStore } from 'react';
import { RouterProvider } from 'react-router-dom';
import { i18n, type Locale, resolveLocale } from '#shared/text/i18n';
import { CaptchaModalHost } from '../../account/captcha/captcha-modal-host';
import { queryClient } from '../query/query-client';
import { BootGate } from '../remote-config/boot-gate';
import { router } from '../routes/router';
import { AppThemeProvider } from '../theme/app-theme-provider';
import { BUTTONS, TOASTS } from '../theme/kit-settings';
import { BootView } from './boot-view';
import { ErrorBoundary } from './error-boundary';

const KIT_TEXTS: Readonly<Record<Locale, typeof zhCN>> = { 'zh-CN': zhCN, en: enUS };

/** Everything that a page window shows. */
export function AppRoot({ isMainWindow }: { isMainWindow: boolean }) {
  const locale = useSyncExternalStore(followLanguage, () => resolveLocale(i18n.language));
  return (
    <ErrorBoundary>
      {/* Components look their texts up while they draw, so another language draws all anew. */}
      <ConfigProvider key={locale} locale={KIT_TEXTS[locale]} button={BUTTONS}>
        {isMainWindow ? <MainWindow /> : <RouterProvider router={router} />}
      </ConfigProvider>
    </ErrorBoundary>
  );
}

function MainWindow() {
  return (
    <AppThemeProvider>
      <App message={TOASTS}>
        <CaptchaModalHost />
        <QueryClientProvider client={queryClient}>
          <BootGate fallback={<BootView />}>
            <RouterProvider router={router} />
          </BootGate>
        </QueryClientProvider>
      </App>
    </AppThemeProvider>
  );
}

function followLanguage(onChange: () => void): () => void {
  i18n.on('languageChanged', onChange);
  return () => i18n.off('languageChanged', onChange);
}
