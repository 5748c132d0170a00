import { Slider, Switch } from 'antd';
import type { ReactNode } from 'react';
import { type TextKey, t } from '#shared/text/i18n';
import { Segments } from '../frame/widgets/segments';
import { SettingRow } from '../frame/widgets/setting-row';
import './rows.css';

/** The rows of which the settings are made. The title of each is also the name of its control. */

interface RowProps<Value> {
  title: string;
  detail?: ReactNode;
  value: Value;
  onChange: (value: Value) => void;
  disabled?: boolean;
}

interface SwitchRowProps extends RowProps<boolean> {
  /** For screen readers, where the title wouldn't do. */
  name?: string;
  busy?: boolean;
}

export function SwitchRow(props: SwitchRowProps) {
  const { title, detail, name = title, value, onChange, disabled = false, busy = false } = props;
  return (
    <SettingRow title={title} detail={detail}>
      <Switch
        aria-label={name}
        checked={value}
        disabled={disabled}
        loading={busy}
        onChange={(on) => onChange(on)}
      />
    </SettingRow>
  );
}

interface ChoiceRowProps<Value extends string> extends RowProps<Value> {
  /** In the order in which they are offered. */
  labels: Readonly<Record<Value, TextKey>>;
}

export function ChoiceRow<Value extends string>(props: ChoiceRowProps<Value>) {
  const { title, detail, labels, value, onChange } = props;
  const options = (Object.keys(labels) as Value[]).map((one) => ({
    value: one,
    label: t(labels[one]),
  }));
  return (
    <SettingRow title={title} detail={detail}>
      <Segments aria-label={title} options={options} value={value} onChange={onChange} />
    </SettingRow>
  );
}

interface SliderRowProps extends RowProps<number> {
  min: number;
  max: number;
  step?: number;
  /** How a value is read. */
  format?: (value: number) => string;
}

export function SliderRow({ title, detail, format = String, ...slider }: SliderRowProps) {
  return (
    <SettingRow title={title} detail={detail}>
      <div className="qv-settings-slider">
        <Slider
          {...slider}
          ariaLabelForHandle={title}
          ariaValueTextFormatterForHandle={format}
          tooltip={{ formatter: (value = slider.value) => format(value) }}
        />
        <span aria-hidden>{format(slider.value)}</span>
      </div>
    </SettingRow>
  );
}
