import { type ComponentType, createContext, type PropsWithChildren, useContext } from 'react';
import { matchPath } from 'react-router-dom';
import type { WindowKind } from '#shared/app-route';

/**
 * How an area joins the frame, which imports none of them. Every window reads these lists, so they
 * only name code: it is loaded where it is shown, and no window carries another one's pages.
 */

export interface AreaRoute {
  readonly path: `/${string}`;
  /** The first two are for signed-in people only; the last is a window beside the main one. */
  readonly stands: 'in the layout' | 'behind the login' | 'before the login' | 'in its own window';
  readonly load: () => Promise<ComponentType>;
}

/** A host in a place "around" something gets that as its children. All but the first may navigate. */
export type HostPlace =
  | 'around the pages'
  | 'beside the pages'
  | 'around the layout'
  | 'title bar'
  | 'below the title bar'
  | 'layout'
  | 'sidebar'
  | 'sidebar foot'
  | 'error text'
  | 'error screen';

/** What a window always has, whichever page it shows: a dialog, a listener, a strip. */
export interface Host {
  readonly windows: readonly WindowKind[];
  readonly place: HostPlace;
  readonly load: () => Promise<ComponentType<PropsWithChildren>>;
}

export interface LoadedHost {
  readonly place: HostPlace;
  readonly Component: ComponentType<PropsWithChildren>;
}

/** What the areas bring to this window. */
export interface Areas {
  readonly routes: readonly AreaRoute[];
  readonly hosts: readonly LoadedHost[];
}

export const AreasContext = createContext<Areas>({ routes: [], hosts: [] });

/** Whether an address leads to a page. */
export function hasPage(routes: readonly AreaRoute[], address: string): boolean {
  const [path = ''] = address.split('?');
  return routes.some((route) => matchPath(route.path, path) !== null);
}

/** The hosts of one window, in their order. It opens without those whose code can't be loaded. */
export async function loadHosts(hosts: readonly Host[], window: WindowKind): Promise<LoadedHost[]> {
  const loading = hosts
    .filter(({ windows }) => windows.includes(window))
    .map(async ({ place, load }) => {
      try {
        return [{ place, Component: await load() }];
      } catch (error) {
        console.error(`[start] a host can’t be loaded (${place}):`, error);
        return [];
      }
    });
  return (await Promise.all(loading)).flat();
}

export function useHostsAt(place: HostPlace): LoadedHost[] {
  return useContext(AreasContext).hosts.filter((host) => host.place === place);
}
