/*
 * Puts the title bar, the sidebar and the notices around the routed page, which comes in through
 * the Outlet. The hooks called first give nothing back; they run for as long as the layout is
 * mounted, so moving between pages doesn't end them. The path then decides the backdrop, is handed
 * to usePageArrival and keys the wrapper of the page.
 */
import { Outlet, useLocation } from 'react-router-dom';
import { Hosts } from '../routes/hosts';
import { ConnectionStrip } from './connection-strip';
import { skyBackdropFor } from './sky-backdrop';
import './main-layout.css';
import { ShortcutChangedNotice } from './shortcut-changed-notice';
import { ShortcutConflictNotice } from './shortcut-conflict-notice';
import { Sidebar } from './sidebar';
import { TitleBar } from './title-bar';
import { useCoreNews } from './use-core-news';
import { useExpiredLogin } from './use-expired-login';
import { useInterviewEnds } from './use-interview-ends';
import { usePageArrival } from './use-page-arrival';
import { usePracticeReplay } from './use-practice-replay';

/** What stands around every page of the main window, and acts for all of them on the core's news. */
export function MainLayout() {
  useInterviewEnds();
  usePracticeReplay();
  useExpiredLogin();
  useCoreNews();
  const { pathname } = useLocation();
  const content = usePageArrival(pathname);
  // Keyed by the path, the wrapper is built anew for '/history/42' after '/history/41', so no page
  // state carries over. The notices stand outside it and survive the change.
  return (
    <div className="qv-app-shell" data-sky={skyBackdropFor(pathname)}>
      <Hosts at="below the title bar" />
      <ConnectionStrip />
      <Hosts at="layout" />
      <div className="qv-app-body">
        <Sidebar />
        <main ref={content} className="qv-app-content" tabIndex={-1}>
          <ShortcutChangedNotice />
          <ShortcutConflictNotice />
          <div key={pathname} className="qv-page-enter">
            <Outlet />
          </div>
        </main>
      </div>
      <TitleBar>
        <Hosts at="title bar" />
      </TitleBar>
    </div>
  );
}
