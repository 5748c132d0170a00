import { ArrowLeftOutlined } from '@ant-design/icons';
import { type ComponentProps, type ReactNode, useId } from 'react';
import { classNames } from './class-names';
import './page.css';

interface PageProps extends ComponentProps<'div'> {
  /** 720 for one form or a text, 960 for lists and overviews, 1200 for boards and two columns. */
  width?: 720 | 960 | 1200;
  /** The page is as high as the window and doesn't scroll; its parts do. */
  fill?: boolean;
  /** A `FootBar` across the whole width. */
  foot?: ReactNode;
}

/** The column in which a page stands. Its children are 16 apart, sections 32. */
export function Page({ width = 960, fill, foot, className, children, ...rest }: PageProps) {
  return (
    <div className="qv-page" data-width={width} data-fill={fill}>
      <div className={classNames('qv-page-column', className)} {...rest}>
        {children}
      </div>
      {foot}
    </div>
  );
}

interface PageHeaderProps {
  title: string;
  /** Tags beside the title. */
  tags?: ReactNode;
  /** One line that says where things stand. */
  status?: ReactNode;
  /** A few words above the title. */
  eyebrow?: ReactNode;
  /** The way to the page above this one. */
  back?: { label: string; onClick: () => void } | undefined;
  actions?: ReactNode;
}

export function PageHeader({ title, tags, status, eyebrow, back, actions }: PageHeaderProps) {
  return (
    <header className="qv-page-header">
      <div className="qv-page-heading">
        {back && (
          <button type="button" className="qv-page-back" onClick={back.onClick}>
            <ArrowLeftOutlined aria-hidden />
            {back.label}
          </button>
        )}
        {eyebrow && <div className="qv-page-eyebrow">{eyebrow}</div>}
        <div className="qv-page-title">
          <h1 title={title}>{title}</h1>
          {tags}
        </div>
        {status && <div className="qv-page-status">{status}</div>}
      </div>
      {actions && <div className="qv-page-actions">{actions}</div>}
    </header>
  );
}

interface SectionProps extends Omit<ComponentProps<'section'>, 'title'> {
  title: ReactNode;
  /** One grey line under the title. */
  note?: ReactNode;
  actions?: ReactNode;
}

export function Section({ title, note, actions, className, children, ...rest }: SectionProps) {
  const titleId = useId();
  return (
    <section className={classNames('qv-section', className)} aria-labelledby={titleId} {...rest}>
      <div className="qv-section-head">
        <div>
          <h2 id={titleId}>{title}</h2>
          {note && <div className="qv-page-status">{note}</div>}
        </div>
        {actions && <div className="qv-page-actions">{actions}</div>}
      </div>
      {children}
    </section>
  );
}

/** A wide column and a narrow one, which goes below it where there is no room for both. */
export function Columns({ aside, children }: { aside: ReactNode; children: ReactNode }) {
  return (
    <div className="qv-columns">
      <div>{children}</div>
      <div>{aside}</div>
    </div>
  );
}
