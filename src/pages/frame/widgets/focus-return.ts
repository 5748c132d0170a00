import { useEffect, useState } from 'react';

/**
 * Comes and goes with a dialog or drawer. The kit gives the focus back when one has faded, but not when
 * it is simply taken away. This stands beside the kit's own, whose drawer takes the focus before it
 * draws its content.
 */
export function FocusReturn(): null {
  const [before] = useState(() => document.activeElement);
  useEffect(() => {
    // A dialog that this one has followed is gone, and has just given the focus back itself.
    const opener = before?.isConnected ? before : document.activeElement;
    return () => {
      // Whoever has closed it by going elsewhere stays there.
      const isLost = document.activeElement === document.body;
      if (isLost && opener instanceof HTMLElement) opener.focus({ preventScroll: true });
    };
  }, [before]);
  return null;
}
