import { t } from '#shared/text/i18n';
import { Banner } from './banner';
import { AigcIcon } from './icons';
import { AigcNote } from './note';

/** Stands above a report that a machine has written. */
export function AigcReportBar() {
  const icon = <AigcIcon style={{ color: 'var(--qv-lavender)' }} />;
  return (
    <Banner tone="neutral" role="note" icon={icon}>
      {t('common.aigc.report')}
    </Banner>
  );
}

/** Stands under a list of scores that a machine has given. */
export function AigcScoreNote() {
  return <AigcNote>{t('common.aigc.scoreListNote')}</AigcNote>;
}
