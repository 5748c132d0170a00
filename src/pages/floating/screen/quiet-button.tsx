import type { ComponentProps, ReactNode } from 'react';
import { classNames } from '../../frame/widgets/class-names';

interface QuietButtonProps extends ComponentProps<'button'> {
  icon?: ReactNode;
  /** Its name for screen readers, and its tooltip. */
  label?: string;
}

/** A button without a ground, for everything that must not draw the eye from the answer. */
export function QuietButton({ icon, label, className, children, ...rest }: QuietButtonProps) {
  return (
    <button
      type="button"
      className={classNames('qv-floating-button', className)}
      aria-label={label}
      title={label}
      {...rest}
    >
      {icon && <span aria-hidden>{icon}</span>}
      {children}
    </button>
  );
}
