import {
  type DataRouter,
  Navigate,
  Outlet,
  type RouterNavigateOptions,
  type To,
  useLocation,
} from 'react-router-dom';
import { useSignedInId } from '../hooks/use-signed-in-id';
import { useAuthStore } from '../session/auth-store';

/**
 * The window's history outlives a sign-out, and its entries keep what their pages were filled with.
 * So each says who has opened it, and for anybody else it opens without that.
 */

export function nameOpeners(router: DataRouter): void {
  const navigate: DataRouter['navigate'] = router.navigate;
  Object.assign(router, {
    navigate(to: To | null, options?: RouterNavigateOptions) {
      if (!options?.state) return navigate(to, options);
      const openedBy = useAuthStore.getState().user?.id;
      return navigate(to, { ...options, state: { ...options.state, openedBy } });
    },
  });
}

/** Stands around the pages. */
export function OwnEntry() {
  const location = useLocation();
  const userId = useSignedInId();
  const openedBy = location.state?.openedBy ?? userId;
  return openedBy === userId ? <Outlet /> : <Navigate to={location} replace />;
}
