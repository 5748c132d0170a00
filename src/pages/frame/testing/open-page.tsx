import { QueryClientProvider } from '@tanstack/react-query';
import { render } from '@testing-library/react';
import { App, ConfigProvider } from 'antd';
import {
  createMemoryRouter,
  type DataRouter,
  type InitialEntry,
  type RouteObject,
  RouterProvider,
} from 'react-router-dom';
import { queryClient } from '../query/query-client';
import { AppThemeProvider } from '../theme/app-theme-provider';

/** The test environment never ends an animation. */
const STILL = { token: { motion: false } };

/** Shows a page as the main window does, with nothing in memory that an earlier test has read. */
export function openPage(routes: RouteObject[], at = '/'): void {
  openRoutedPage(routes, at);
}

/** For a test that comes with a navigation state, or looks where the page leads. */
export function openRoutedPage(routes: RouteObject[], at: InitialEntry): DataRouter {
  queryClient.clear();
  const router = createMemoryRouter(routes, { initialEntries: [at] });
  render(
    <AppThemeProvider>
      <ConfigProvider theme={STILL}>
        <App>
          <QueryClientProvider client={queryClient}>
            <RouterProvider router={router} />
          </QueryClientProvider>
        </App>
      </ConfigProvider>
    </AppThemeProvider>,
  );
  return router;
}
