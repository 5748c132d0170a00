import { Button, Switch } from 'antd';
import { type ReactNode, useEffect, useRef, useState } from 'react';
import type { PrivacyItem } from '#shared/privacy/privacy-status';
import {
  defaultPrivacyAction,
  type PrivacyAction,
  type PrivacyConfirmation,
  privacyConfirmFor,
} from '#shared/privacy/privacy-views';
import { t } from '#shared/text/i18n';
import { Banner } from '../../frame/widgets/banner';
import { Note } from '../../frame/widgets/note';
import { PrivacyIcon } from './privacy-marks';
import { type RowVariant, StateRow } from './state-row';
import type { PrivacyHandlers } from './use-privacy-actions';

const PINS = [
  ['floating', 'privacy.row.pinFloating', 'privacy.row.pinFloatingHint'],
  ['main', 'privacy.row.pinMain', 'privacy.row.pinMainHint'],
] as const;

export interface PrivacyControls extends PrivacyHandlers {
  readOnly?: boolean | undefined;
  actionFor?: ((item: PrivacyItem) => PrivacyAction) | undefined;
}

interface PrivacyRowProps extends PrivacyControls {
  item: PrivacyItem;
  variant?: RowVariant;
  highlight?: boolean;
  hideDescription?: boolean;
  /** In place of the switch or the button. */
  trailing?: ReactNode;
}

/** One item of the privacy status, with the switch or the button that changes it. */
export function PrivacyRow(props: PrivacyRowProps) {
  const { item, variant = 'panel', highlight, actionFor = defaultPrivacyAction } = props;
  const action: PrivacyAction = props.readOnly ? { kind: 'none' } : actionFor(item);
  const [unconfirmed, setUnconfirmed] = useState<boolean>();
  const row = useRef<HTMLDivElement>(null);
  useEffect(() => {
    if (highlight) row.current?.scrollIntoView({ block: 'nearest' });
  }, [highlight]);

  function toggle(on: boolean): void {
    if (privacyConfirmFor(item.key, on)) setUnconfirmed(on);
    else props.onSwitch(item.key, on);
  }

  function answer(confirmed: boolean): void {
    if (confirmed && unconfirmed !== undefined) props.onSwitch(item.key, unconfirmed);
    setUnconfirmed(undefined);
    row.current?.querySelector('button')?.focus();
  }

  const isAsking = action.kind === 'switch' && unconfirmed === !action.on;
  const confirmation = isAsking && privacyConfirmFor(item.key, !action.on);
  const control = controlFor(action, item, variant, toggle, props.onButton);
  return (
    <StateRow
      ref={row}
      variant={variant}
      highlight={highlight}
      icon={<PrivacyIcon item={item} />}
      label={item.label}
      level={item.level}
      stateText={item.stateText}
      description={props.hideDescription ? undefined : item.description}
      control={props.trailing ?? control}
    >
      {action.kind === 'pins' &&
        PINS.map(([which, name, hint]) => (
          <div key={which} className="qv-privacy-pin">
            <strong>{t(name)}</strong>
            <span>{variant !== 'compact' && t(hint)}</span>
            <Switch
              size="small"
              aria-label={t('privacy.row.pinName', { name: t(name) })}
              checked={item.pin?.[which] ?? false}
              onChange={(on) => props.onPin(which, on)}
            />
          </div>
        ))}
      {confirmation && <Question {...confirmation} onAnswer={answer} />}
    </StateRow>
  );
}

function controlFor(
  action: PrivacyAction,
  item: PrivacyItem,
  variant: RowVariant,
  onToggle: (on: boolean) => void,
  onButton: PrivacyHandlers['onButton'],
): ReactNode {
  switch (action.kind) {
    case 'switch':
      return (
        <Switch
          size={variant === 'card' ? 'medium' : 'small'}
          aria-label={item.label}
          checked={action.on}
          onChange={onToggle}
        />
      );
    case 'button':
      return (
        <Button
          size="small"
          type={action.primary ? 'primary' : 'default'}
          onClick={() => onButton(item)}
        >
          {action.label}
        </Button>
      );
    case 'note':
      return <Note>{action.text}</Note>;
    default:
      return null;
  }
}

function Question(props: PrivacyConfirmation & { onAnswer(confirmed: boolean): void }) {
  return (
    <Banner className="qv-privacy-question" role="alert" tone="warning" title={props.title}>
      {props.body}
      <div className="qv-privacy-answers">
        <Button size="small" onClick={() => props.onAnswer(false)}>
          {t('common.cancel')}
        </Button>
        <Button size="small" type="primary" onClick={() => props.onAnswer(true)}>
          {props.confirmLabel}
        </Button>
      </div>
    </Banner>
  );
}
