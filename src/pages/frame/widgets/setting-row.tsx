import type { ComponentProps, ReactNode } from 'react';
import { classNames } from './class-names';
import './list.css';

interface SettingRowProps extends Omit<ComponentProps<'li'>, 'title'> {
  title: ReactNode;
  detail?: ReactNode;
  /** Across the row's width, under the rest: a question, a failure. */
  below?: ReactNode;
  /** The control. It needs a name of its own for screen readers. */
  children?: ReactNode;
}

/** A row of a `List` whose texts wrap: name and explanation at the left, control at the right. */
export function SettingRow(props: SettingRowProps) {
  const { title, detail, below, className, children, ...rest } = props;
  return (
    <li className={classNames('qv-row qv-setting-row', className)} {...rest}>
      <div className="qv-row-text">
        <div className="qv-row-title">{title}</div>
        {detail && <div className="qv-row-detail">{detail}</div>}
      </div>
      {children && <div className="qv-row-end">{children}</div>}
      {below && <div className="qv-setting-row-below">{below}</div>}
    </li>
  );
}
