import { useEffect } from 'react';
import { tryCore } from '../frame/bridge';
import { onAccountChanged } from '../frame/session/auth-store';

/** What the core recovers for one person's history must stop when that person is gone. */
export function HistoryInvalidation(): null {
  useEffect(() => onAccountChanged(() => void tryCore('knowledge-history:invalidate')), []);
  return null;
}
