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
import type { ComponentType } from 'react';
import { Link, useLocation } from 'react-router-dom';
import { t } from '#shared/text/i18n';
import { useJobTargetCapabilities } from '../hooks/use-job-target-capabilities';
import { useKnowledgeNavVisible } from '../hooks/use-knowledge-nav-visible';
import { usePracticeCapabilities } from '../hooks/use-practice-capabilities';
import { hasPage } from '../routes/routes';
import { LogoMark } from '../widgets/logo-mark';
import { SidebarAccount } from './sidebar-account';
import { isActiveItem, type SidebarItem, type SidebarKey, sidebarSections } from './sidebar-model';
import './sidebar.css';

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
  const offers = {
    jobs: useJobTargetCapabilities().boardVisible,
    knowledge: useKnowledgeNavVisible(pathname),
    practice: usePracticeCapabilities().visible,
  };
  const { main, footer } = sidebarSections(offers, hasPage);
  return (
    <aside className="qv-app-sidebar">
      <div className="qv-app-brand">
        <LogoMark size={36} />
        Quorvel
      </div>
      <nav>
        {[main, footer].map(
          (items) => items.length > 0 && <SidebarNav key={items[0]?.key} items={items} />,
        )}
      </nav>
      <SidebarAccount />
    </aside>
  );
}

function SidebarNav({ items }: { items: readonly SidebarItem[] }) {
  const { pathname } = useLocation();
  return (
    <ul className="qv-app-nav">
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
  return (
    <Link
      className="qv-app-nav-item"
      to={item.path}
      data-active={active}
      {...(active && { 'aria-current': 'page' })}
    >
      <Icon aria-hidden />
      {t(item.label)}
    </Link>
  );
}
