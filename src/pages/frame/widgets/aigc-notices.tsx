import { t } from '#shared/text/i18n';
import { AigcNote } from './note';

/** Stands above a report that a machine has written. */
export function AigcReportBar() {
  return <AigcNote role="note">{t('common.aigc.report')}</AigcNote>;
}

/** Stands under a list of scores that a machine has given. */
export function AigcScoreNote() {
  return <AigcNote>{t('common.aigc.scoreListNote')}</AigcNote>;
}
