import { Radio } from 'antd';
import { type ReactNode, useId } from 'react';
import type { Choice, ChoiceGroupProps, ChoiceValue } from './choice';
import './option-rows.css';

interface OptionRow<Value extends ChoiceValue> extends Choice<Value> {
  /** A short fact, in a column between name and description. */
  fact?: ReactNode;
  description?: ReactNode;
}

interface OptionRowsProps<Value extends ChoiceValue> extends ChoiceGroupProps {
  options: readonly OptionRow<Value>[];
  value: Value | null | undefined;
  onChange: (value: Value) => void;
  /** The description stands under the name, not beside it. */
  stacked?: boolean;
}

/** One of several, where each needs some words to explain it. */
export function OptionRows<Value extends ChoiceValue>(props: OptionRowsProps<Value>) {
  const { options, value, onChange, stacked, disabled, ...group } = props;
  const name = useId();
  return (
    <div role="radiogroup" className="qv-options" data-stacked={stacked} {...group}>
      {options.map((option) => (
        <Radio
          key={option.value}
          className="qv-option"
          classNames={{ label: 'qv-option-text' }}
          name={name}
          checked={option.value === value}
          disabled={Boolean(disabled || option.disabled)}
          onChange={() => onChange(option.value)}
        >
          <span className="qv-option-name">{option.label}</span>{' '}
          {option.fact && <span className="qv-option-fact">{option.fact}</span>}{' '}
          {option.description && <span>{option.description}</span>}
        </Radio>
      ))}
    </div>
  );
}
