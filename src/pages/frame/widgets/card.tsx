import type { ComponentProps, ReactNode } from 'react';
import { classNames } from './class-names';
import './card.css';

interface CardProps extends Omit<ComponentProps<'div'>, 'title'> {
  title?: ReactNode;
  /** 3 inside a `Section`. */
  headingLevel?: 2 | 3;
  /** At the right of the title. */
  extra?: ReactNode;
  /** `next` holds the one next step of a view; `dashed` is a place that waits to be filled. */
  variant?: 'plain' | 'next' | 'dashed';
  /** Without padding, for a table or rows that reach its edges. */
  flush?: boolean;
}

export function Card(props: CardProps) {
  const { title, headingLevel = 2, extra, variant, flush, className, children, ...rest } = props;
  const Heading = `h${headingLevel}` as const;
  return (
    <div
      className={classNames('qv-card', className)}
      data-variant={variant}
      data-flush={flush}
      {...rest}
    >
      {title && (
        <div className="qv-card-head">
          <Heading className="qv-card-title">{title}</Heading>
          {extra}
        </div>
      )}
      {children}
    </div>
  );
}
