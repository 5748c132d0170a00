/*
 * Leads from a link to an explanation with a button, and from there through the reset that the
 * host supplies. A single state drives it: closed, running, or how the last reset went.
 */
import { Button } from 'antd';
import { useState } from 'react';
import { t } from '#shared/text/i18n';
import { Note } from '../../frame/widgets/note';

export type MicResetResult = 'ok' | 'interview-active' | 'failed';

interface MicResetPanelProps {
  interviewActive: boolean;
  onMicReset(): Promise<MicResetResult>;
  onContact(): void;
}

/** For when the application is missing from the system's list: has macOS ask its question anew. */
export function MicResetPanel({ interviewActive, onMicReset, onContact }: MicResetPanelProps) {
  // 'ok' is also the state of a panel that has just been opened, so a reset that went well shows
  // the explanation and the button again.
  const [state, setState] = useState<'closed' | 'running' | MicResetResult>('closed');

  async function reset(): Promise<void> {
    setState('running');
    // The host has to report a failure as 'failed' and not by rejecting, since only a result ends
    // 'running'.
    setState(await onMicReset());
  }

  if (state === 'closed') {
    return (
      <Button type="link" size="small" className="qv-guide-aside" onClick={() => setState('ok')}>
        {t('privacy.permGuide.micReset.expand')}
      </Button>
    );
  }
  if (state === 'failed') {
    return (
      <div className="qv-guide-reset" role="alert">
        <p>{t('privacy.permGuide.micReset.failed')}</p>
        <Button size="small" autoFocus onClick={onContact}>
          {t('privacy.permGuide.micReset.contact')}
        </Button>
      </div>
    );
  }
  // An interview can be known beforehand, from the prop, or be found by the reset itself.
  const isBlocked = interviewActive || state === 'interview-active';
  return (
    <div className="qv-guide-reset">
      <p>{t('privacy.permGuide.micReset.explain')}</p>
      <Button size="small" disabled={isBlocked || state === 'running'} onClick={reset}>
        {t('privacy.permGuide.micReset.button')}
      </Button>
      <Note>{t(`privacy.permGuide.micReset.${isBlocked ? 'interviewActive' : 'hint'}`)}</Note>
    </div>
  );
}
