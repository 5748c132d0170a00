/*
 * Draws the library from the shared list of résumés. What is known of the read becomes one view
 * name, which picks the loading, error, empty or list view. The page itself keeps just two states:
 * the id shown in the drawer and the group in the delete dialog. The cards set them, and closing
 * sets them back to null. The header, the empty view and the drawer share one upload.
 */
import { Button } from 'antd';
import { useState } from 'react';
import { isTailoredResume } from '#shared/resumes/resume';
import { groupResumes, type ResumeGroup } from '#shared/resumes/resume-group';
import { t } from '#shared/text/i18n';
import { useJobTargetCapabilities } from '../frame/hooks/use-job-target-capabilities';
import { EmptyView } from '../frame/widgets/empty-view';
import { listViewState } from '../frame/widgets/list-view-state';
import { LoadErrorCard } from '../frame/widgets/load-error-card';
import { Page, PageHeader } from '../frame/widgets/page';
import { PageLoadingView } from '../frame/widgets/page-loading-view';
import { DeleteResumeDialog } from './delete-resume-dialog';
import { ResumeCard } from './resume-card';
import { ResumeDrawer } from './resume-drawer';
import { useResumes } from './resume-list';
import { useResumeParsePolling } from './use-resume-parse-polling';
import { useResumeUpload } from './use-resume-upload';
import './resume-page.css';

/** The library: each uploaded résumé with the versions that were tailored from it. */
export function ResumePage() {
  const { resumes, isKnown, isMissing, refetch } = useResumes();
  // Keeps the cards moving while a résumé is still being parsed, since it refetches the same list.
  useResumeParsePolling();
  const { visible: offersJobs } = useJobTargetCapabilities();
  const { uploading, upload } = useResumeUpload();
  // An id and not the résumé, so that no old copy stays here when polling renews the list.
  const [shownId, setShownId] = useState<string | null>(null);
  const [toDelete, setToDelete] = useState<ResumeGroup | null>(null);
  // One résumé tailored earlier is enough for one column, even where jobs aren't offered. Without
  // either there are two columns, and the cards are told not to count versions.
  const isOneColumn = offersJobs || resumes.some(isTailoredResume);
  // Loading excludes a failed read, so the two are never true together.
  const facts = { count: resumes.length, loading: !isKnown && !isMissing, failed: isMissing };
  const shows = listViewState(facts);

  // On an empty library the header's button steps back to the default look, and the one in the
  // empty view is primary. In the other views the header's is.
  const uploadButton = (isNextStep: boolean) => (
    <Button
      type={isNextStep ? 'primary' : 'default'}
      loading={uploading}
      disabled={uploading}
      onClick={() => void upload()}
    >
      {t(uploading ? 'resume.uploading' : 'resume.upload')}
    </Button>
  );

  return (
    <Page className="qv-resumes">
      <PageHeader
        title={t('resume.title')}
        status={offersJobs && t('resume.desc')}
        actions={uploadButton(shows !== 'empty')}
      />
      {shows === 'loading' && <PageLoadingView />}
      {shows === 'error' && (
        <LoadErrorCard title={t('resume.loadFailed')} onRetry={() => void refetch()} />
      )}
      {shows === 'empty' && (
        <EmptyView size={120} text={t('resume.empty')}>
          {uploadButton(true)}
        </EmptyView>
      )}
      {shows === 'list' && (
        <ul className="qv-resume-cards" data-columns={isOneColumn ? 1 : 2}>
          {groupResumes(resumes).map((group) => (
            <ResumeCard
              key={group.resume.id}
              group={group}
              offersJobs={offersJobs}
              countsVersions={isOneColumn}
              onOpen={setShownId}
              onDelete={setToDelete}
            />
          ))}
        </ul>
      )}
      <ResumeDrawer
        resumeId={shownId}
        onClose={() => setShownId(null)}
        onUploadAnother={() => void upload()}
      />
      <DeleteResumeDialog group={toDelete} onClose={() => setToDelete(null)} />
    </Page>
  );
}
