import { useEffect } from 'react';
import { Navigate, Outlet, useLocation, useNavigationType } from 'react-router-dom';
import { readStored, tryToStore } from '#shared/base/page-storage';
import { useSignedInId } from '../hooks/use-signed-in-id';

/**
 * The window's history outlives a sign-out, and its entries keep what their pages were filled with.
 * For anybody but who has opened it, an entry opens without that. The history outlives a reload, too,
 * and so does what is noted here.
 */
export function OwnEntry() {
  const location = useLocation();
  const userId = useSignedInId() ?? '';
  const note = `qv:opened-by:${location.key}`;
  const isFilled = Boolean(location.state);
  // A cleared cache takes the notes along, and an old entry may be anybody's then.
  const isOld = useNavigationType() === 'POP' && isFilled;
  const openedBy = readStored(sessionStorage, note) ?? (isOld ? '' : userId);
  useEffect(() => {
    if (isFilled) tryToStore(sessionStorage, note, openedBy);
  }, [isFilled, note, openedBy]);
  return openedBy === userId ? <Outlet /> : <Navigate to={location} replace />;
}
