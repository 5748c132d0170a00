import type { ReactNode } from 'react';
import type { Tone } from './tone';
import './status-dot.css';

interface StatusDotProps {
  tone: Tone;
  /** `ring` is switched off, `busy` is at work and breathes. */
  variant?: 'filled' | 'ring' | 'busy';
  /** Its word: a colour alone says nothing to some people. */
  children?: ReactNode;
}

export function StatusDot({ tone, variant = 'filled', children }: StatusDotProps) {
  return (
    <span className="qv-status">
      <span className="qv-status-dot" data-tone={tone} data-variant={variant} />
      {children}
    </span>
  );
}
