import type { ReactNode } from 'react';
import { valuesOf } from '#shared/feedback/vocabulary';
import { type TextKey, t } from '#shared/text/i18n';

/** A table of labels as the options of a control. */
export function choicesOf<Value extends string>(
  labels: Readonly<Record<Value, TextKey>>,
  icons: Partial<Record<NoInfer<Value>, ReactNode>> = {},
) {
  return valuesOf(labels).map((value) => ({
    value: value as Value,
    label: t(labels[value]),
    ...(icons[value] !== undefined && { icon: icons[value] }),
  }));
}
