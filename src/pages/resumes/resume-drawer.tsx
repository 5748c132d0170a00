import { WarningFilled } from '@ant-design/icons';
import { Button, Spin } from 'antd';
import { canReparse, type Resume } from '#shared/resumes/resume';
import { t } from '#shared/text/i18n';
import { useOpening } from '../frame/hooks/use-opening';
import { Drawer } from '../frame/widgets/drawer';
import { ParsedSections } from './parsed-sections';
import { useResumeStore } from './resume-store';
import { useResumeActions } from './use-resume-actions';

interface ResumeDrawerProps {
  /** None closes the drawer. */
  resumeId: string | null;
  onClose: () => void;
  onUploadAnother: () => void;
}

/** What the server has made of a résumé. It follows the list, so it shows when reading ends. */
export function ResumeDrawer({ resumeId, onClose, onUploadAnother }: ResumeDrawerProps) {
  const { subject: shownId } = useOpening(resumeId);
  const resume = useResumeStore(({ resumes }) => resumes.find(({ id }) => id === shownId));

  function uploadAnother(): void {
    onClose();
    onUploadAnother();
  }

  return (
    <Drawer
      open={resumeId !== null}
      onClose={onClose}
      width={600}
      title={t('resume.detailTitle')}
      subtitle={resume?.fileName}
    >
      <Content resume={resume} onUploadAnother={uploadAnother} />
    </Drawer>
  );
}

function Content(props: { resume: Resume | undefined; onUploadAnother: () => void }) {
  const { resume, onUploadAnother } = props;
  if (resume?.parseStatus === 'PARSING') {
    return (
      <div className="qv-state qv-resume-state" role="status">
        <Spin size="large" />
        <p className="qv-state-text">{t('resume.parsing')}</p>
      </div>
    );
  }
  if (resume?.parseStatus === 'FAILED') {
    return <ParseFailure resume={resume} onUploadAnother={onUploadAnother} />;
  }
  if (resume?.parsedData?.basic) return <ParsedSections parsed={resume.parsedData} />;
  return (
    <div className="qv-state qv-resume-state">
      <p className="qv-state-text">{t('resume.noParsed')}</p>
    </div>
  );
}

function ParseFailure({
  resume,
  onUploadAnother,
}: {
  resume: Resume;
  onUploadAnother: () => void;
}) {
  const { reparse } = useResumeActions(resume);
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
        <Button type={canReparse(resume) ? 'default' : 'primary'} onClick={onUploadAnother}>
          {t('resume.uploadAnother')}
        </Button>
      </div>
    </div>
  );
}
