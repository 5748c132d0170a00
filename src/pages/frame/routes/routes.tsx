import { Outlet, type RouteObject } from 'react-router-dom';
import { BootView } from '../root/boot-view';
import { PageErrorFallback, RouteErrorFallback } from '../root/route-error-fallback';
import type { AreaRoute } from './areas';
import { AuthGate } from './auth-gate';
import { Hosts, HostsAround } from './hosts';
import { OwnEntry } from './own-entry';

const page = (load: AreaRoute['load']): Pick<RouteObject, 'lazy'> => ({
  // The router's other form, an object, says nothing of code that can't be loaded.
  lazy: async () => ({ Component: await load() }),
});

const errorElement = <RouteErrorFallback />;

/** A window of its own is transparent until its page can be drawn. */
const Nothing = () => null;

/** What each address shows: the areas' pages, each behind the gates that it asks for. */
export function routeTree(routes: readonly AreaRoute[]): RouteObject[] {
  const standing = (stands: AreaRoute['stands']): RouteObject[] =>
    routes
      .filter((route) => route.stands === stands)
      .map(({ path, load }) => ({ path, ...page(load) }));

  const notFound: RouteObject = {
    path: '*',
    ...page(async () => (await import('../widgets/not-found-page')).NotFoundPage),
  };
  const layout: RouteObject = {
    ...page(async () => (await import('../layout/main-layout')).MainLayout),
    // A page that fails takes only its own place: the sidebar stays, and leads away from it.
    children: [
      {
        element: <OwnEntry />,
        errorElement: <PageErrorFallback />,
        children: [...standing('in the layout'), notFound],
      },
    ],
  };
  const aroundLayout = (
    <HostsAround at="around the layout">
      <Outlet />
    </HostsAround>
  );
  const signedIn: RouteObject = {
    element: (
      <AuthGate>
        <Outlet />
      </AuthGate>
    ),
    children: [...standing('behind the login'), { element: aroundLayout, children: [layout] }],
  };

  return [
    {
      element: (
        <>
          <Hosts at="beside the pages" />
          <Outlet />
        </>
      ),
      errorElement,
      children: [
        { errorElement, HydrateFallback: Nothing, children: standing('in its own window') },
        {
          errorElement,
          HydrateFallback: BootView,
          children: [...standing('before the login'), signedIn],
        },
      ],
    },
  ];
}
