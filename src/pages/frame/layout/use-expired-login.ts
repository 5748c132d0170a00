import { useEffect } from 'react';
import { useNavigate } from 'react-router-dom';
import { core } from '../bridge';
import { useAuthStore } from '../session/auth-store';

/** During an interview it is the core that learns first that the session has ended. */
export function useExpiredLogin(): void {
  const navigate = useNavigate();
  useEffect(
    () =>
      core().on('interview:login-expired', (notice) => {
        useAuthStore.getState().handleUnauthorized(notice?.errorCode);
        navigate('/login');
      }),
    [navigate],
  );
}
