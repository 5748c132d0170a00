import { useEffect } from 'react';
import { tryCore } from '../../frame/bridge';
import { onAccountChanged, onSignedIn } from '../../frame/session/auth-store';

const invalidate = (): void => void tryCore('export:invalidate');

/** The core stops saving somebody's data once their login is over. */
export function ExportInvalidation(): null {
  useEffect(() => onAccountChanged(invalidate), []);
  useEffect(() => onSignedIn(invalidate), []);
  return null;
}
