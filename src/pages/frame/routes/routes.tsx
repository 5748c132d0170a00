import type { ComponentType } from 'react';
import { matchRoutes, Outlet, type RouteObject } from 'react-router-dom';
import { BootView } from '../root/boot-view';
import { RouteErrorFallback } from '../root/route-error-fallback';
import { AuthGate } from './auth-gate';

/** A page's code is loaded when it is first shown, so that no window carries another one's pages. */
const page = (load: () => Promise<ComponentType>): Pick<RouteObject, 'lazy'> => ({
  // The router's other form, an object, says nothing of code that can't be loaded.
  lazy: async () => ({ Component: await load() }),
});

const errorElement = <RouteErrorFallback />;

/** What each address shows. The core opens its windows at these, too. */
export const ROUTES: RouteObject[] = [
  {
    path: '/login',
    errorElement,
    HydrateFallback: BootView,
    ...page(async () => (await import('../../account/login-page')).LoginPage),
  },
  {
    path: '/floating',
    errorElement,
    // The window is transparent until its page can be drawn.
    HydrateFallback: () => null,
    ...page(async () => (await import('../../floating/floating-page')).FloatingPage),
  },
  {
    path: '/',
    errorElement,
    HydrateFallback: BootView,
    element: (
      <AuthGate>
        <Outlet />
      </AuthGate>
    ),
    children: [
      {
        ...page(async () => (await import('../layout/main-layout')).MainLayout),
        children: [
          { index: true, ...page(async () => (await import('../../home/home-page')).HomePage) },
          {
            path: '*',
            ...page(async () => (await import('../widgets/not-found-page')).NotFoundPage),
          },
        ],
      },
    ],
  },
];

/** Whether an address leads to a page: pages come with their areas. */
export function hasPage(path: string): boolean {
  const matches = matchRoutes(ROUTES, path);
  return matches !== null && matches.at(-1)?.route.path !== '*';
}
