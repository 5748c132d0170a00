import type { ComponentProps } from 'react';
import { tryCore } from '../bridge';

/** A link inside a text. It opens in the system's browser; the window stays where it is. */
export function OutsideLink({ href, ...rest }: ComponentProps<'a'> & { href: string }) {
  return (
    <a
      {...rest}
      href={href}
      onClick={(event) => {
        event.preventDefault();
        void tryCore('app:open-link', href);
      }}
    />
  );
}
