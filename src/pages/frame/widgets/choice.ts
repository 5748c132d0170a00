import type { ReactNode } from 'react';
import type { FieldControlProps } from './field';

export type ChoiceValue = string | number;

export interface Choice<Value extends ChoiceValue> {
  value: Value;
  label: ReactNode;
  disabled?: boolean;
}

/** A group of choices gets its name from the `Field` around it, or else from `aria-label`. */
export interface ChoiceGroupProps extends FieldControlProps {
  'aria-label'?: string;
  disabled?: boolean;
}
