import { DatePicker } from 'antd';
import dayjs from 'dayjs';
import 'dayjs/locale/zh-cn';
import type { CSSProperties } from 'react';
import type { FieldControlProps } from './field';

const FORMATS = { date: 'YYYY-MM-DD', dateTime: 'YYYY-MM-DD HH:mm', time: 'HH:mm' } as const;

/** A time alone needs some day to stand on; on this one no country changed its clocks. */
const ANY_DAY = '2001-01-10';

/** In a low window the calendar fits neither above nor below its field; it covers it then. */
const INSIDE_THE_WINDOW = { overflow: { adjustX: true, adjustY: true, shiftY: true } };

interface DateFieldProps extends FieldControlProps {
  kind?: keyof typeof FORMATS;
  /** As a calendar and a clock on the wall show it: "2026-10-22", "2026-10-22 14:30" or "14:30". */
  value: string | null | undefined;
  onChange: (value: string | null) => void;
  /** The first and the last day that can be picked. */
  min?: string;
  max?: string;
  placeholder?: string;
  allowClear?: boolean;
  disabled?: boolean;
  autoFocus?: boolean;
  style?: CSSProperties;
  'aria-label'?: string;
}

/** A day or a time, typed or picked. It knows nothing of time zones: they are its user's. */
export function DateField({ kind = 'date', value, onChange, min, max, ...rest }: DateFieldProps) {
  const format = FORMATS[kind];
  return (
    <DatePicker
      {...rest}
      picker={kind === 'time' ? 'time' : 'date'}
      showTime={kind === 'dateTime' && { format: FORMATS.time }}
      popupAlign={INSIDE_THE_WINDOW}
      needConfirm={false}
      format={format}
      value={value ? dayjs(kind === 'time' ? `${ANY_DAY} ${value}` : value) : null}
      {...(min && { minDate: dayjs(min) })}
      {...(max && { maxDate: dayjs(max) })}
      onChange={(picked) => onChange(picked?.format(format) ?? null)}
    />
  );
}
