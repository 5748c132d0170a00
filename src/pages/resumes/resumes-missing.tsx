import { t } from '#shared/text/i18n';
import { LoadErrorCard } from '../frame/widgets/load-error-card';
import { useResumeStore } from './resume-store';

/** Stands where a résumé would be chosen from a list that the server didn't give. */
export function ResumesMissing() {
  const { isKnown, loading, loadFailed, fetchResumes } = useResumeStore();
  if (isKnown || loading || !loadFailed) return null;
  const retry = (): void => void fetchResumes().catch(() => {});
  return <LoadErrorCard compact title={t('resume.loadFailed')} onRetry={retry} />;
}
