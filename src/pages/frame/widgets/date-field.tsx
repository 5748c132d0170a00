import { DatePicker } from 'antd';
import dayjs, { type Dayjs } from 'dayjs';
import 'dayjs/locale/zh-cn';
import {
  type ComponentProps,
  createContext,
  type FocusEvent,
  type KeyboardEvent,
  useContext,
  useId,
  useLayoutEffect,
  useRef,
  useState,
} from 'react';
import { t } from '#shared/text/i18n';
import { readTypedTime, type TypedTimeKind } from '#shared/time/typed-time';
import { isWithin } from '../dom-events';
import { pageClock } from '../time/page-clock';
import { type FieldControlProps, FieldError } from './field';

const FORMATS = { date: 'YYYY-MM-DD', dateTime: 'YYYY-MM-DD HH:mm', time: 'HH:mm' } as const;

/** A time alone needs some day to stand on; on this one no country changed its clocks. */
const ANY_DAY = '2001-01-10';

/** In a low window the calendar fits neither above nor below its field; it covers it then. */
const INSIDE_THE_WINDOW = { overflow: { adjustX: true, adjustY: true, shiftY: true } };

/** It belongs to the field, though it stands elsewhere in the document. */
const CALENDAR = '.ant-picker-dropdown';

interface DateFieldProps extends FieldControlProps {
  kind?: TypedTimeKind;
  /** "2026-10-22", "2026-10-22 14:30" or "14:30"; what was typed, where that can't be read. */
  value: string;
  /**
   * Hears of every key, so that a form always holds what stands in the field. Before it saves, it
   * asks `readTypedTime` whether that is a date.
   */
  onChange: (value: string) => void;
  onFocus?: () => void;
  onBlur?: () => void;
  /** The first and the last day that can be picked. */
  min?: string;
  max?: string;
  placeholder?: string;
  allowClear?: boolean;
  disabled?: boolean;
  autoFocus?: boolean;
  'aria-label'?: string;
}

/** A day or a time, typed or picked. It knows nothing of time zones: they are its user's. */
export function DateField(props: DateFieldProps) {
  const { kind = 'date', value, onChange, onBlur, min, max, ...rest } = props;
  const errorId = useId();
  /** While somebody types, their text stays as it is; the field tidies it up when they are done. */
  const [typed, setTyped] = useState<string>();
  const [isOpen, setOpen] = useState(false);
  const field = useRef<HTMLDivElement>(null);
  const format = FORMATS[kind];
  const read = readTypedTime(kind, value);
  const isUnread = typed === undefined && value !== '' && !read;

  function pick(picked: Dayjs | null | undefined): void {
    setTyped(undefined);
    onChange(picked?.format(format) ?? '');
  }

  /** Otherwise Enter opens the calendar. */
  function finishTyping(event: KeyboardEvent): void {
    if (event.key !== 'Enter' || typed === undefined) return;
    event.preventDefault();
    setTyped(undefined);
  }

  function leave({ relatedTarget: next }: FocusEvent): void {
    setTyped(undefined);
    const isBackInText = isWithin(next, 'input') && field.current?.contains(next);
    if (!isBackInText && !isWithin(next, CALENDAR)) onBlur?.();
  }

  // Who has picked a day in the calendar goes on from the field.
  useLayoutEffect(() => {
    if (isOpen || !isWithin(document.activeElement, CALENDAR)) return;
    field.current?.querySelector('input')?.focus();
  }, [isOpen]);

  const text: ComponentProps<'input'> = {
    value: typed ?? read ?? value,
    onChange({ target }) {
      setTyped(target.value);
      onChange(readTypedTime(kind, target.value) ?? target.value.trim());
    },
  };
  return (
    <div ref={field} className="qv-date-field" data-mark={isUnread ? 'error' : undefined}>
      <TypedText value={text}>
        <DatePicker
          {...rest}
          {...(isUnread && { 'aria-invalid': true, 'aria-describedby': errorId })}
          picker={kind === 'time' ? 'time' : 'date'}
          showTime={kind === 'dateTime' && { format: FORMATS.time }}
          popupAlign={INSIDE_THE_WINDOW}
          needConfirm={false}
          previewValue={false}
          format={format}
          components={PARTS}
          value={read ? dayjs(kind === 'time' ? `${ANY_DAY} ${read}` : read) : null}
          {...dayLimit('minDate', min)}
          {...dayLimit('maxDate', max)}
          onCalendarChange={(picked) => pick(picked as Dayjs | null)}
          onKeyDown={finishTyping}
          onOpenChange={setOpen}
          onBlur={leave}
        />
      </TypedText>
      {isUnread && (
        <FieldError id={errorId}>
          {t('common.field.unreadTime', { example: dayjs(pageClock.now()).format(format) })}
        </FieldError>
      )}
    </div>
  );
}

const TypedText = createContext<ComponentProps<'input'>>({});

/**
 * The picker's own input knows one way to write a date, and forgets any other text when it is left.
 * In ours stands what was typed, and the picker only hears of dates.
 */
const PARTS = {
  input: (props: ComponentProps<'input'>) => <input {...props} {...useContext(TypedText)} />,
};

function dayLimit(name: 'minDate' | 'maxDate', day = '') {
  const read = readTypedTime('date', day);
  return read && { [name]: dayjs(read) };
}
