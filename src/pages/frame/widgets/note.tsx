import type { ComponentProps, ReactNode } from 'react';
import { t } from '#shared/text/i18n';
import { classNames } from './class-names';
import { AigcIcon } from './icons';
import type { Tone } from './tone';
import './note.css';

interface NoteProps extends ComponentProps<'div'> {
  icon?: ReactNode;
  /** Without one it is grey. */
  tone?: Tone | undefined;
}

/** Something that is always true, said quietly and without a box, so that banners stand out. */
export function Note({ icon, tone, className, children, ...rest }: NoteProps) {
  return (
    <div className={classNames('qv-note', className)} data-tone={tone} {...rest}>
      {icon && (
        <span className="qv-note-icon" aria-hidden>
          {icon}
        </span>
      )}
      <div>{children}</div>
    </div>
  );
}

/** Says under or above a longer text that a machine has written it. */
export function AigcNote({ children = t('common.aigc.sentence'), ...rest }: ComponentProps<'div'>) {
  return (
    <Note icon={<AigcIcon style={{ color: 'var(--qv-lavender)' }} />} {...rest}>
      {children}
    </Note>
  );
}
