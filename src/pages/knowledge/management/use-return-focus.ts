import { useEffect, useState } from 'react';

/** The kit gives the focus back when a dialog has faded. This is for one that is simply taken away. */
export function useReturnFocus(): void {
  const [opener] = useState(() => document.activeElement);
  useEffect(
    () => () => {
      if (opener instanceof HTMLElement && document.activeElement === document.body) opener.focus();
    },
    [opener],
  );
}
