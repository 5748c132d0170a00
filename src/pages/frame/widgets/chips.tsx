import { CheckOutlined } from '@ant-design/icons';
import { type ComponentProps, type KeyboardEvent, type ReactNode, useId } from 'react';
import type { Choice, ChoiceGroupProps, ChoiceValue } from './choice';
import { classNames } from './class-names';
import './chips.css';

interface ChipChoice<Value extends ChoiceValue> extends Choice<Value> {
  icon?: ReactNode;
  count?: number;
  /** Shows when the pointer rests on it. */
  hint?: string;
}

interface ChipsProps<Value extends ChoiceValue> extends ChoiceGroupProps {
  options: readonly ChipChoice<Value>[];
  value: Value | null | undefined;
  onChange: (value: Value) => void;
  /** Where a choice can be taken back: by pressing the chosen chip again. */
  onClear?: (() => void) | undefined;
  /** Higher, and each with the dot of a radio button: the main choices of a form. */
  pills?: boolean;
  /** After the chips, such as one for a choice of the user's own. */
  children?: ReactNode;
}

/** One of several. They are radio buttons, so Tab reaches the group and the arrow keys choose. */
export function Chips<Value extends ChoiceValue>(props: ChipsProps<Value>) {
  const { options, value, onChange, onClear, pills, disabled, children, ...group } = props;
  const name = useId();
  const clearOnSpace = (event: KeyboardEvent): void => {
    // Browsers don't agree on whether Space clicks a radio button that is chosen already.
    if (event.key !== ' ' || !onClear) return;
    event.preventDefault();
    onClear();
  };
  return (
    <div role="radiogroup" className="qv-chips" data-pills={pills} {...group}>
      {options.map((option) => {
        const chosen = option.value === value;
        return (
          <label key={option.value} className="qv-chip" data-chosen={chosen}>
            <input
              type="radio"
              name={name}
              title={option.hint}
              checked={chosen}
              disabled={disabled || option.disabled}
              onChange={() => onChange(option.value)}
              onClick={chosen ? onClear : undefined}
              onKeyUp={chosen ? clearOnSpace : undefined}
            />
            <ChipContent {...option} />
          </label>
        );
      })}
      {children}
    </div>
  );
}

interface ChipTogglesProps<Value extends ChoiceValue>
  extends Omit<ChoiceGroupProps, 'aria-required'> {
  options: readonly ChipChoice<Value>[];
  value: readonly Value[];
  onChange: (values: Value[]) => void;
  /** After the chips, such as a `Chip` that adds one. */
  children?: ReactNode;
}

/** Any number of several. */
export function ChipToggles<Value extends ChoiceValue>(props: ChipTogglesProps<Value>) {
  const { options, value, onChange, children, ...group } = props;
  return (
    <fieldset className="qv-chips" {...group}>
      {options.map((option) => {
        const chosen = value.includes(option.value);
        const others = value.filter((other) => other !== option.value);
        return (
          <label key={option.value} className="qv-chip" data-chosen={chosen}>
            <input
              type="checkbox"
              checked={chosen}
              disabled={option.disabled}
              onChange={() => onChange(chosen ? others : [...others, option.value])}
            />
            <ChipContent {...option} icon={chosen ? <CheckOutlined /> : option.icon} />
          </label>
        );
      })}
      {children}
    </fieldset>
  );
}

/** A button in the shape of a chip. */
export function Chip({ className, ...rest }: ComponentProps<'button'>) {
  return <button type="button" className={classNames('qv-chip', className)} {...rest} />;
}

function ChipContent({ icon, label, count }: ChipChoice<ChoiceValue>) {
  return (
    <>
      {icon && (
        <span className="qv-chip-icon" aria-hidden>
          {icon}
        </span>
      )}
      {label}
      {count !== undefined && <span className="qv-chip-count"> {count}</span>}
    </>
  );
}
