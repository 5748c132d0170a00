import { useEffect, useState } from 'react';

/**
 * Stands in a dialog or drawer. The kit gives the focus back when one has faded, but not when it is
 * simply taken away.
 */
export function FocusReturn(): null {
  const [opener] = useState(() => document.activeElement);
  useEffect(
    () => () => {
      // Whoever has closed it by going elsewhere stays there.
      const isLost = document.activeElement === document.body;
      if (isLost && opener instanceof HTMLElement) opener.focus({ preventScroll: true });
    },
    [opener],
  );
  return null;
}
