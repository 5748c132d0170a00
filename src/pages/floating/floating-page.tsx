import { FloatingAppHost } from '../frame/root/floating-app-host';
import { FloatingView } from './floating-view';

/** What the route of the floating window shows. */
export function FloatingPage() {
  return (
    <FloatingAppHost>
      <FloatingView />
    </FloatingAppHost>
  );
}
