import type { TextKey } from '#shared/text/i18n';

export type SidebarKey =
  'home' | 'resume' | 'jobs' | 'knowledge' | 'practice' | 'history' | 'settings' | 'about';

export interface SidebarItem {
  key: SidebarKey;
  path: string;
  label: TextKey;
}

/** What the server offers the signed-in user beside what everybody has. */
interface SidebarOffers {
  jobs: boolean;
  knowledge: boolean;
  practice: boolean;
}

const MAIN_ITEMS: readonly SidebarItem[] = [
  { key: 'home', path: '/', label: 'layout.nav.home' },
  { key: 'resume', path: '/resume', label: 'layout.nav.resume' },
  { key: 'jobs', path: '/jobs', label: 'layout.nav.jobs' },
  { key: 'knowledge', path: '/knowledge', label: 'layout.nav.knowledge' },
  { key: 'practice', path: '/practice', label: 'layout.nav.practice' },
  { key: 'history', path: '/history', label: 'layout.nav.history' },
  { key: 'settings', path: '/settings', label: 'layout.nav.settings' },
];

const FOOTER_ITEMS: readonly SidebarItem[] = [
  { key: 'about', path: '/about', label: 'layout.nav.about' },
];

interface SidebarSections {
  main: SidebarItem[];
  footer: SidebarItem[];
}

/** The entries of the sidebar: what this user is offered, and only what there is a page for. */
export function sidebarSections(
  offers: SidebarOffers,
  hasPage: (path: string) => boolean,
): SidebarSections {
  const isShown = ({ key, path }: SidebarItem): boolean =>
    (offers as Partial<Record<SidebarKey, boolean>>)[key] !== false && hasPage(path);
  return { main: MAIN_ITEMS.filter(isShown), footer: FOOTER_ITEMS.filter(isShown) };
}

/** Home is only itself; any other entry stands for all pages below it. */
export function isActiveItem(item: SidebarItem, path: string): boolean {
  return item.path === '/' ? path === '/' : path.startsWith(item.path);
}
