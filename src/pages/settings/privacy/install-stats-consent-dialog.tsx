import { Button } from 'antd';
import { useEffect, useState } from 'react';
import { type ConsentPromptState, INSTALL_STATS_PRIVACY_URL } from '#shared/statistics/consent';
import { t } from '#shared/text/i18n';
import { tryCore } from '../../frame/bridge';
import { Dialog } from '../../frame/widgets/dialog';
import { Note } from '../../frame/widgets/note';
import { OutsideLink } from '../../frame/widgets/outside-link';
import './install-stats-consent-dialog.css';

/** Asks, once for each load of the page, whether this installation may be counted. */
export function InstallStatsConsentDialog() {
  const [question, setQuestion] = useState<ConsentPromptState>();
  const [stage, setStage] = useState<'asking' | 'sending' | 'answered'>('asking');
  useEffect(() => {
    void tryCore('statistics:prompt').then(setQuestion);
  }, []);
  const version = question?.prompt ? question.policyVersion : null;
  if (typeof version !== 'string') return null;

  const answer = (request: 'statistics:consent' | 'statistics:dismiss') => async () => {
    setStage('sending');
    await tryCore(request, version);
    setStage('answered');
  };
  const wording = question?.variant === 'new' ? 'New' : '';
  return (
    <Dialog
      open={stage !== 'answered'}
      uninvited
      width={480}
      className="qv-consent"
      title={t(`privacy.installStats.dialogTitle${wording}`)}
    >
      <p>{t(`privacy.installStats.dialogBody${wording}`)}</p>
      <Note>{t('privacy.installStats.dialogFine')}</Note>
      <OutsideLink href={INSTALL_STATS_PRIVACY_URL}>
        {t('privacy.installStats.dialogPolicyLink')}
      </OutsideLink>
      <div className="qv-consent-answers">
        <Button disabled={stage !== 'asking'} onClick={answer('statistics:dismiss')}>
          {t('privacy.installStats.disagree')}
        </Button>
        <Button type="primary" disabled={stage !== 'asking'} onClick={answer('statistics:consent')}>
          {t('privacy.installStats.agree')}
        </Button>
        <Note>{t('privacy.installStats.disagreeNote')}</Note>
      </div>
    </Dialog>
  );
}
