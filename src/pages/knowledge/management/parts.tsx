/*
 * Small stateless pieces for the knowledge views: a warning, a waiting line and a question before
 * a loss. Whoever mounts them decides how long they stay.
 */
import { LoadingOutlined } from '@ant-design/icons';
import type { ComponentProps, ReactNode } from 'react';
import { Banner } from '../../frame/widgets/banner';
import { ConfirmDialog } from '../../frame/widgets/dialog';
import './management.css';

/** Nothing while there is no text. */
export function Warning({ text, action }: { text: string; action?: ReactNode }) {
  return text ? (
    <Banner tone="warning" role="alert" action={action}>
      {text}
    </Banner>
  ) : null;
}

export function Waiting({ label }: { label: string }) {
  return (
    <p className="qv-knowledge-waiting" role="status">
      <LoadingOutlined aria-hidden />
      {label}
    </p>
  );
}

/** Asks before something is lost for good. */
export function LossQuestion(props: Omit<ComponentProps<typeof ConfirmDialog>, 'open'>) {
  // The spread comes last, so a caller may override `danger` or `focusCancel`. `open` is barred by
  // the type: the question shows for as long as it is mounted.
  return <ConfirmDialog open danger focusCancel {...props} />;
}
