/*
 * Shows one résumé in a drawer: a spinner while it is being parsed, ways out when that failed, its
 * sections when there are any, and a line of text otherwise. The résumé is looked up in the shared
 * list on each render, so a status that changes there moves the open drawer on to its next state.
 * Uploading another file and reporting the failure both close the drawer first, whereas reparsing
 * leaves it open.
 */
import { WarningFilled } from '@ant-design/icons';
import { Button, Spin } from 'antd';
import { canReparse, type Resume } from '#shared/resumes/resume';
import { t } from '#shared/text/i18n';
import { useFeedbackEntry } from '../feedback/index';
import { useOpening } from '../frame/hooks/use-opening';
import { Drawer } from '../frame/widgets/drawer';
import { ParsedSections } from './parsed-sections';
import { useResumes } from './resume-list';
import { useResumeActions } from './use-resume-actions';

interface WaysOut {
  onClose: () => void;
  onUploadAnother: () => void;
}

interface ResumeDrawerProps extends WaysOut {
  /** None closes the drawer. */
  resumeId: string | null;
}

/** What the server has made of a résumé. It follows the list, so it shows when reading ends. */
export function ResumeDrawer({ resumeId, ...ways }: ResumeDrawerProps) {
  // The content goes by this id, since `resumeId` is null as soon as the drawer is to close.
  const { subject: shownId } = useOpening(resumeId);
  // Undefined when the list doesn't have the id, as after a deletion; the drawer then has no
  // subtitle and says that nothing was parsed.
  const resume = useResumes().resumes.find(({ id }) => id === shownId);

  return (
    <Drawer
      open={resumeId !== null}
      onClose={ways.onClose}
      width={600}
      title={t('resume.detailTitle')}
      subtitle={resume?.fileName}
    >
      <Content resume={resume} {...ways} />
    </Drawer>
  );
}

function Content({ resume, ...ways }: WaysOut & { resume: Resume | undefined }) {
  // The status comes before the data. A reparse marks the résumé as 'PARSING' in the list but
  // leaves its old `parsedData` there, which would otherwise be shown instead of the spinner.
  if (resume?.parseStatus === 'PARSING') {
    return (
      <div className="qv-state qv-resume-state" role="status">
        <Spin size="large" />
        <p className="qv-state-text">{t('resume.parsing')}</p>
      </div>
    );
  }
  if (resume?.parseStatus === 'FAILED') {
    return <ParseFailure resume={resume} {...ways} />;
  }
  // An empty `basic` object is enough, so a résumé with nothing but projects is still drawn. Data
  // without `basic` falls through to the text below.
  if (resume?.parsedData?.basic) return <ParsedSections parsed={resume.parsedData} />;
  return (
    <div className="qv-state qv-resume-state">
      <p className="qv-state-text">{t('resume.noParsed')}</p>
    </div>
  );
}

function ParseFailure({ resume, onClose, onUploadAnother }: WaysOut & { resume: Resume }) {
  const { reparse } = useResumeActions(resume);
  const feedback = useFeedbackEntry();

  function uploadAnother(): void {
    onClose();
    onUploadAnother();
  }

  function report(): void {
    // One drawer never stands over another.
    onClose();
    feedback.open({ type: 'BUG', module: 'resume', source: 'inline_error', attachErrorLogs: true });
  }

  // One button is primary in either case: reparsing where it is possible, otherwise uploading
  // another file, so that there is a main way out.
  return (
    <div className="qv-state qv-resume-state">
      <WarningFilled className="qv-resume-warning" aria-hidden />
      <h3 className="qv-state-title">{t('resume.parseFailedTitle')}</h3>
      <p className="qv-state-text">{t('resume.parseFailedDesc')}</p>
      <div className="qv-state-actions">
        {canReparse(resume) && (
          <Button type="primary" onClick={() => void reparse()}>
            {t('resume.reparse')}
          </Button>
        )}
        <Button type={canReparse(resume) ? 'default' : 'primary'} onClick={uploadAnother}>
          {t('resume.uploadAnother')}
        </Button>
        {feedback.enabled && (
          <Button type="text" onClick={report}>
            {t('resume.feedback')}
          </Button>
        )}
      </div>
    </div>
  );
}
