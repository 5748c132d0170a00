import { useNavigate } from 'react-router-dom';
import { useFeedbackEntry } from '../feedback/index';
import { useAuthStore } from '../frame/session/auth-store';

/** Where a start that can't go on sends people. */
export function useWaysOut() {
  const navigate = useNavigate();
  const feedback = useFeedbackEntry();
  return {
    /** As a forced sign-out, not as a visit to another page: that is what brings the form back. */
    relogin(): void {
      useAuthStore.getState().handleUnauthorized();
      void navigate('/login');
    },
    contactSupport(): void {
      if (feedback.enabled)
        feedback.open({ source: 'inline_error', module: 'interview', tab: 'contact' });
      else void navigate('/feedback');
    },
  };
}
