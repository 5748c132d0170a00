import { RightOutlined } from '@ant-design/icons';
import type { ComponentProps } from 'react';
import './sources.css';

/** The quiet line under an answer that unfolds more about it. */
export function FoldToggle({
  isOpen,
  children,
  ...rest
}: ComponentProps<'button'> & { isOpen: boolean }) {
  return (
    <button type="button" className="qv-sources-toggle" aria-expanded={isOpen} {...rest}>
      {children}
      <RightOutlined aria-hidden rotate={isOpen ? 90 : 0} />
    </button>
  );
}
