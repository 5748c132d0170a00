/*
 * Draws the navigation beside the pages. What the server offers and which routes exist go into
 * sidebarSections, which gives back the entries for a main list and a footer list. Each list
 * compares its entries with the current path and renders them as links, marking those that match.
 * Hosts leave room for other parts of the program above the footer's entries and at the very foot.
 */
import {
  BookOutlined,
  CalendarOutlined,
  FileTextOutlined,
  HistoryOutlined,
  HomeOutlined,
  InfoCircleOutlined,
  MessageOutlined,
  SettingOutlined,
} from '@ant-design/icons';
import { type ComponentType, type ReactNode, useContext } from 'react';
import { Link, useLocation } from 'react-router-dom';
import { t } from '#shared/text/i18n';
import { useJobTargetCapabilities } from '../hooks/use-job-target-capabilities';
import { useKnowledgeNavVisible } from '../hooks/use-knowledge-nav-visible';
import { usePracticeCapabilities } from '../hooks/use-practice-capabilities';
import { AreasContext, hasPage } from '../routes/areas';
import { Hosts } from '../routes/hosts';
import { LogoMark } from '../widgets/logo-mark';
import { isActiveItem, type SidebarItem, type SidebarKey, sidebarSections } from './sidebar-model';
import './sidebar.css';

/**
 * The Record type demands an icon for each SidebarKey, so a new key without one doesn't compile.
 */
const ICONS: Readonly<Record<SidebarKey, ComponentType<{ 'aria-hidden'?: boolean }>>> = {
  home: HomeOutlined,
  resume: FileTextOutlined,
  jobs: CalendarOutlined,
  knowledge: BookOutlined,
  practice: MessageOutlined,
  history: HistoryOutlined,
  settings: SettingOutlined,
  about: InfoCircleOutlined,
};

export function Sidebar() {
  const { pathname } = useLocation();
  // The names have to equal the keys of the entries, because sidebarSections looks each entry up
  // here by its key. Only an explicit false hides one; entries that aren't listed, such as home,
  // depend on their page alone. All three hooks run on every render, as hooks must.
  const offers = {
    jobs: useJobTargetCapabilities().boardVisible,
    knowledge: useKnowledgeNavVisible(pathname),
    practice: usePracticeCapabilities().visible,
  };
  const { routes } = useContext(AreasContext);
  // An entry that is offered is still left out when no route leads to its path, so no link ends
  // nowhere.
  const { main, footer } = sidebarSections(offers, (path) => hasPage(routes, path));
  return (
    <aside className="qv-app-sidebar">
      <div className="qv-app-brand">
        <LogoMark size={36} />
        Quorvel
      </div>
      <nav>
        <SidebarNav items={main} />
        <SidebarNav items={footer}>
          <Hosts at="sidebar" />
        </SidebarNav>
      </nav>
      <Hosts at="sidebar foot" />
    </aside>
  );
}

/**
 * The children come before the items, which puts what the footer hosts above 'about'. They have to
 * be list items to fit into the list.
 */
function SidebarNav({ items, children }: { items: readonly SidebarItem[]; children?: ReactNode }) {
  const { pathname } = useLocation();
  return (
    <ul className="qv-app-nav">
      {children}
      {items.map((item) => (
        <li key={item.key}>
          <SidebarNavItem item={item} active={isActiveItem(item, pathname)} />
        </li>
      ))}
    </ul>
  );
}

function SidebarNavItem({ item, active }: { item: SidebarItem; active: boolean }) {
  const Icon = ICONS[item.key];
  // Spreading false adds nothing, so aria-current is absent from inactive links, while data-active
  // is there on all of them for the styles.
  return (
    <Link
      className="qv-app-nav-item"
      to={item.path}
      title={t(item.label)}
      data-active={active}
      {...(active && { 'aria-current': 'page' })}
    >
      <Icon aria-hidden />
      {t(item.label)}
    </Link>
  );
}
