/*
 * Mounts one practice page in a small router for tests, with links to leave it and return and a
 * button for history. Any other address renders its path and state as text that a test can read.
 */
import type { ReactNode } from 'react';
import { Link, Navigate, Outlet, useLocation, useNavigate } from 'react-router-dom';
import { openPage } from '../../frame/testing/open-page';

/** Opens one page of a practice; wherever it leads says "at" its address, and with what state. */
export function openPractice(path: string, page: ReactNode, address: string, state?: object): void {
  const layout = (
    <>
      <Outlet />
      <Link to="/elsewhere">leave</Link>
      <Link to={address}>back</Link>
      <HistoryBack />
    </>
  );
  // The redirect pushes the address, so the page does not see the `POP` of a first entry.
  const children = [
    { path: '/start', element: <Navigate to={address} state={state} /> },
    { path, element: page },
    { path: '*', element: <Elsewhere /> },
  ];
  openPage([{ element: layout, children }], '/start');
}

function HistoryBack() {
  const navigate = useNavigate();
  return (
    <button type="button" onClick={() => navigate(-1)}>
      back in history
    </button>
  );
}

function Elsewhere() {
  const { pathname, state } = useLocation();
  return <p data-state={JSON.stringify(state)}>at {pathname}</p>;
}
