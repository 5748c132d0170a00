import { ExclamationCircleFilled } from '@ant-design/icons';
import { cloneElement, type ReactElement, type ReactNode, useId } from 'react';
import { t } from '#shared/text/i18n';
import { classNames } from './class-names';
import { Note } from './note';
import { Tag } from './tag';
import './field.css';

/** What ties a control to its label, its hint and its error. */
export interface FieldControlProps {
  id?: string;
  'aria-labelledby'?: string;
  'aria-describedby'?: string;
  'aria-invalid'?: boolean;
  'aria-required'?: boolean;
}

interface FieldProps {
  label: ReactNode;
  required?: boolean;
  /** Says "选填" beside the label. */
  optional?: boolean;
  /** Other small words, or a tag, beside the label. */
  note?: ReactNode;
  /** At the right of the label's line: a count, a link. */
  extra?: ReactNode;
  /** Filled from a text or a picture, and not yet looked over. */
  recognized?: boolean | undefined;
  hint?: ReactNode;
  /** Takes the hint's place. */
  error?: ReactNode;
  className?: string;
  /** One control, which is handed its ties; or a function that puts them where they belong. */
  children: ReactElement<FieldControlProps> | ((control: FieldControlProps) => ReactNode);
}

export function Field(props: FieldProps) {
  const { label, required, optional, note, extra, recognized, hint, error, className, children } =
    props;
  const ownId = useId();
  const id = (typeof children === 'function' ? undefined : children.props.id) ?? ownId;
  const messageId = `${id}-message`;
  const control: FieldControlProps = {
    id,
    'aria-labelledby': `${id}-label`,
    ...(error || hint ? { 'aria-describedby': messageId } : {}),
    ...(error ? { 'aria-invalid': true } : {}),
    ...(required ? { 'aria-required': true } : {}),
  };
  const mark = recognized ? 'recognized' : undefined;

  return (
    <div className={classNames('qv-field', className)} data-mark={error ? 'error' : mark}>
      <div className="qv-field-head">
        <label id={control['aria-labelledby']} htmlFor={id}>
          {label}
        </label>
        {required && (
          <span className="qv-field-required" aria-hidden>
            *
          </span>
        )}
        {optional && <span>{t('common.field.optional')}</span>}
        {note && <span>{note}</span>}
        {recognized && <Tag tone="warning">{t('common.field.recognized')}</Tag>}
        {extra && <span className="qv-field-extra">{extra}</span>}
      </div>
      {typeof children === 'function' ? children(control) : cloneElement(children, control)}
      {error ? (
        <FieldError id={messageId}>{error}</FieldError>
      ) : (
        hint && <Note id={messageId}>{hint}</Note>
      )}
    </div>
  );
}

/** What is wrong, in red and with an icon; also for a whole form. */
export function FieldError({ id, children }: { id?: string; children: ReactNode }) {
  return (
    <Note id={id} role="alert" tone="error" icon={<ExclamationCircleFilled />}>
      {children}
    </Note>
  );
}

/** The fields of a form, one under the other. */
export function Fields({ children }: { children: ReactNode }) {
  return <div className="qv-fields">{children}</div>;
}

/** Short fields side by side: equally wide, or by their `shares`, such as `[2, 1, 1]`. */
export function FieldRow({
  shares,
  children,
}: {
  shares?: readonly number[];
  children: ReactNode;
}) {
  const gridTemplateColumns = shares?.map((share) => `minmax(0, ${share}fr)`).join(' ');
  return (
    <div className="qv-field-row" style={{ gridTemplateColumns }}>
      {children}
    </div>
  );
}
