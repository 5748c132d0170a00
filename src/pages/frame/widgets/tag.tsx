import type { ComponentProps } from 'react';
import { classNames } from './class-names';
import type { Tone } from './tone';
import './tag.css';

interface TagProps extends ComponentProps<'span'> {
  tone?: Tone | undefined;
  /** A line around it in place of a ground. */
  outlined?: boolean;
  /** In full gold, for the one thing that comes next. */
  solid?: boolean;
}

export function Tag({ tone = 'neutral', outlined, solid, className, ...rest }: TagProps) {
  return (
    <span
      className={classNames('qv-tag', className)}
      data-tone={tone}
      data-outlined={outlined}
      data-solid={solid}
      {...rest}
    />
  );
}
