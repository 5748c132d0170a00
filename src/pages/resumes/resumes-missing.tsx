import { t } from '#shared/text/i18n';
import { LoadErrorCard } from '../frame/widgets/load-error-card';
import { useResumes } from './resume-list';

/** Stands where a résumé would be chosen from a list that the server didn't give. */
export function ResumesMissing() {
  // As a read of its own it would begin anew whenever it has failed, and the card shows again.
  const { isMissing, refetch } = useResumes({ reads: false });
  if (!isMissing) return null;
  return <LoadErrorCard compact title={t('resume.loadFailed')} onRetry={() => void refetch()} />;
}
