import { RightOutlined } from '@ant-design/icons';
import type { ComponentProps, ReactNode } from 'react';
import { classNames } from './class-names';
import type { Tone } from './tone';
import './list.css';

/** Rows on a surface of their own; inside a `Card` they stand on the card's. */
export function List({ className, ...rest }: ComponentProps<'ul'>) {
  return <ul className={classNames('qv-list', className)} {...rest} />;
}

interface ListRowProps extends Omit<ComponentProps<'li'>, 'title'> {
  /** Before the name: a `RowMark`, a checkbox. */
  lead?: ReactNode;
  title: ReactNode;
  /** One grey line under the name. */
  detail?: ReactNode;
  /** Makes the whole row a button. What can be pressed inside it keeps its clicks. */
  onOpen?: (() => void) | undefined;
  chosen?: boolean | undefined;
  /** At the right: tags, date, figure, buttons. */
  children?: ReactNode;
}

export function ListRow(props: ListRowProps) {
  const { lead, title, detail, onOpen, chosen, className, children, ...rest } = props;
  const wholeName = typeof title === 'string' ? title : undefined;
  return (
    <li className={classNames('qv-row', className)} data-chosen={chosen} {...rest}>
      {lead}
      <div className="qv-row-text">
        {onOpen ? (
          <button
            type="button"
            className="qv-row-title qv-row-open"
            title={wholeName}
            onClick={onOpen}
          >
            {title}
          </button>
        ) : (
          <div className="qv-row-title" title={wholeName}>
            {title}
          </div>
        )}
        {detail && <div className="qv-row-detail">{detail}</div>}
      </div>
      {children && <div className="qv-row-end">{children}</div>}
      {onOpen && <RightOutlined className="qv-row-arrow" aria-hidden />}
    </li>
  );
}

interface RowMarkProps {
  /** Its first character is shown in a circle. */
  name?: string;
  /** An icon stands in a rounded square. */
  icon?: ReactNode;
  tone?: Tone | undefined;
  size?: number;
}

export function RowMark({ name = '', icon, tone = 'info', size = 36 }: RowMarkProps) {
  const [initial] = name;
  return (
    <span
      className="qv-row-mark"
      data-tone={tone}
      data-shape={icon ? 'square' : 'circle'}
      style={{ width: size, height: size, fontSize: Math.round(size * (icon ? 0.47 : 0.42)) }}
      aria-hidden
    >
      {icon ?? initial}
    </span>
  );
}

/** Stands in for a list that is loading, as high as its rows will be. */
export function ListBones({ rows = 3, label }: { rows?: number; label: string }) {
  return (
    <div className="qv-list" role="status" aria-label={label}>
      {Array.from({ length: rows }, (_, row) => row).map((row) => (
        <div key={row} className="qv-row">
          <Bone width={36} height={36} />
          <div className="qv-row-text qv-row-bones">
            <Bone width={`${44 - (row % 3) * 6}%`} height={12} />
            <Bone width={`${68 - (row % 3) * 10}%`} height={10} />
          </div>
          <Bone width={48} height={12} />
        </div>
      ))}
    </div>
  );
}

interface BoneProps {
  width?: number | string;
  height: number;
  /** 16 for one that stands in for a card. */
  radius?: number;
}

/** The still shape of something that is on its way. */
export function Bone({ width = '100%', height, radius }: BoneProps) {
  return <span className="qv-bone" style={{ width, height, borderRadius: radius }} />;
}
