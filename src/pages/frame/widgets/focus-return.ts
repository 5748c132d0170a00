import { useEffect, useEffectEvent, useMemo } from 'react';

/**
 * Stands beside a dialog or drawer. The kit gives the focus back when one has faded, but not when it
 * is simply taken away while it is open. The kit's drawer takes the focus before it draws its content,
 * so this stands beside the kit's own.
 */
export function FocusReturn({ isOpen = true }: { isOpen?: boolean }): null {
  const before = useMemo(() => (isOpen ? document.activeElement : null), [isOpen]);
  const giveBack = useEffectEvent((opener: Element | null) => {
    // What fades still traps the focus. Whoever has closed it by going elsewhere stays there.
    const isLost = isOpen && document.activeElement === document.body;
    if (isLost && opener instanceof HTMLElement) opener.focus({ preventScroll: true });
  });
  useEffect(() => {
    if (!before) return;
    // A dialog that this one has followed is gone, and has just given the focus back itself.
    const opener = before.isConnected ? before : document.activeElement;
    return () => giveBack(opener);
  }, [before]);
  return null;
}
