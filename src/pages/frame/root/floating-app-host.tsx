import { App, ConfigProvider } from 'antd';
import { type ReactNode, useMemo } from 'react';
import { floatingComponentTheme } from '../theme/component-theme';
import { BUTTONS } from '../theme/kit-settings';
import { useThemeRuntime } from '../theme/theme-runtime';
import './floating-app-host.css';

/** Popups belong to the floating page's own layers, which lie over one another in a fixed order. */
export const floatingPage = (): HTMLElement =>
  document.querySelector('.qv-floating') ?? document.body;

/** Below the title bar and the status row, which must stay in reach. */
const TOASTS = { top: 72 };

/** Draws the floating window's page in the theme that this window has for itself. */
export function FloatingAppHost({ children }: { children: ReactNode }) {
  const mode = useThemeRuntime('floating');
  const theme = useMemo(() => floatingComponentTheme(mode), [mode]);
  return (
    <ConfigProvider theme={theme} button={BUTTONS} getPopupContainer={floatingPage}>
      <App className="qv-floating-app-host" message={TOASTS}>
        {children}
      </App>
    </ConfigProvider>
  );
}
