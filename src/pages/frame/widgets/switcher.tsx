import type { ReactNode } from 'react';
import type { Choice, ChoiceGroupProps, ChoiceValue } from './choice';
import { Segments } from './segments';
import { Tag } from './tag';

interface SwitcherProps<Value extends ChoiceValue> extends ChoiceGroupProps {
  /** A count is a number, or a few words such as "本周 2". */
  options: readonly (Choice<Value> & { count?: ReactNode })[];
  value: Value;
  onChange: (value: Value) => void;
}

/** Switches between the views of a page, and says what waits in them. */
export function Switcher<Value extends ChoiceValue>({ options, ...rest }: SwitcherProps<Value>) {
  return (
    <Segments<Value>
      {...rest}
      style={{ width: 'fit-content' }}
      options={options.map(({ count, label, ...option }) => ({
        ...option,
        label: (
          <>
            {label}{' '}
            {count !== undefined && (
              <Tag tone="info" style={{ margin: '-2px -4px 0 4px' }}>
                {count}
              </Tag>
            )}
          </>
        ),
      }))}
    />
  );
}
