import type { ReactNode } from 'react';
import type { ProviderPurpose, ProviderStep } from './provider-flow';

export interface Scene {
  step: ProviderStep;
  mode: ProviderPurpose['mode'];
  onRestart(): void;
  onClose(): void;
}

/** How a provider's dialog looks at one step. The forms are the same for all, and not part of it. */
export interface StepView {
  title: ReactNode;
  width: number;
  content?: ReactNode;
  footer?: ReactNode;
}
