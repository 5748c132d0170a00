import { App } from 'antd';
import { useState } from 'react';
import { errorMessageOr } from '#shared/text/error-message';
import { type TextKey, t } from '#shared/text/i18n';

/** Something that a person sets off: one at a time, and a failure is a toast that changes nothing. */
export function useRequest(fallback: TextKey) {
  const { message } = App.useApp();
  const [isBusy, setBusy] = useState(false);

  async function run(work: () => Promise<void>): Promise<void> {
    if (isBusy) return;
    setBusy(true);
    try {
      await work();
    } catch (error) {
      message.error(errorMessageOr(error, t(fallback)));
    } finally {
      setBusy(false);
    }
  }

  return { isBusy, run };
}
