import { ConfigProvider, message } from 'antd';
import zhCN from 'antd/locale/zh_CN';
import { type ReactNode, useLayoutEffect, useMemo } from 'react';
import { appComponentTheme } from './component-theme';
import { BUTTONS, DIALOGS, POPOVERS, TOASTS } from './kit-settings';
import { useThemeRuntime } from './theme-runtime';

/** Draws its content, and every toast and dialog, in the theme of the main window's pages. */
export function AppThemeProvider({ children }: { children: ReactNode }) {
  const mode = useThemeRuntime('app');
  const theme = useMemo(() => appComponentTheme(mode), [mode]);

  useLayoutEffect(() => {
    // Toasts and dialogs that code opens on its own stand outside of this tree.
    ConfigProvider.config({
      holderRender: (content) => (
        <ConfigProvider locale={zhCN} theme={theme} button={BUTTONS} modal={DIALOGS}>
          {content}
        </ConfigProvider>
      ),
    });
    // The toasts' holder only asks for its theme anew when it is configured.
    message.config(TOASTS);
  }, [theme]);

  return (
    <ConfigProvider theme={theme} button={BUTTONS} modal={DIALOGS} popover={POPOVERS}>
      {children}
    </ConfigProvider>
  );
}
