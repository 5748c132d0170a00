import { Outlet, useLocation } from 'react-router-dom';
import { skyBackdropFor } from '#shared/sky-backdrop';
import { Sidebar } from './sidebar';
import { TitleBar } from './title-bar';
import './main-layout.css';

/** What stands around every page of the main window. */
export function MainLayout() {
  const { pathname } = useLocation();
  return (
    <div className="qv-app-shell" data-sky={skyBackdropFor(pathname)}>
      <TitleBar />
      <div className="qv-app-body">
        <Sidebar />
        <main className="qv-app-content">
          <div key={pathname} className="qv-page-enter">
            <Outlet />
          </div>
        </main>
      </div>
    </div>
  );
}
