/*
 * Leads from a job to a practice or an interview, and lists the sessions it has had together with
 * the requirements its analyses found missing. It changes nothing on the job: a start button takes
 * a prefill made from the job along in the router's state, and a session row opens that session's
 * page by its id. The résumé named in between is looked up in the library by the job's default id.
 */
import { AudioOutlined, CommentOutlined, FileTextOutlined } from '@ant-design/icons';
import { Button } from 'antd';
import { useNavigate } from 'react-router-dom';
import { interviewExtras } from '#shared/jobs/board';
import type { JobInterviewSummary, JobTargetDetail } from '#shared/jobs/job-target';
import { jobPrefill } from '#shared/jobs/prefill';
import { text } from '#shared/resumes/fields';
import { isTailoredResume, type Resume } from '#shared/resumes/resume';
import { shortTimeText } from '#shared/resumes/resume-group';
import { t } from '#shared/text/i18n';
import { joinPresent } from '#shared/text/join-present';
import { Card } from '../../frame/widgets/card';
import { RowMark } from '../../frame/widgets/list';
import { Note } from '../../frame/widgets/note';
import { ResumesMissing, useResumes } from '../../resumes/index';
import { Panel } from './panel';

/**
 * Applied before duplicates are dropped, so fewer lines may show: if two of the first four are the
 * same, three remain and a fifth does not move up.
 */
const FOCUS_MAX = 4;

/** The ways from a job into a practice and an interview, and those that it has had. */
export function JobPrepPanel({ job }: { job: JobTargetDetail }) {
  const navigate = useNavigate();
  const { resumes, isKnown, isSuccess } = useResumes();
  // Undefined either because the job has no default résumé or because the list does not hold it.
  // In the second case the note below waits for a successful read, so as not to say too early that
  // there is none.
  const resume = resumes.find(({ id }) => id === job.defaultResumeId);
  // Returns the click handler, so the prefill is built at the click and not during rendering.
  const begin = (path: string) => () => navigate(path, { state: { jobPrefill: jobPrefill(job) } });
  // Takes analyses in the order the job gives them: with 3 missing in the first and 2 in the
  // second, all 3 of the first and 1 of the second are kept. Duplicates are compared as finished
  // lines, so one requirement with two different suggestions stays twice. The lines also serve as
  // React keys and must therefore be unique.
  const focus = job.analyses
    .flatMap(({ result }) => result.missing)
    .slice(0, FOCUS_MAX)
    .map(({ requirement, suggestion }) => text(joinPresent([requirement, suggestion], '：')));

  return (
    <Panel>
      <div className="qv-prep-ways">
        <Card variant="next" headingLevel={3} title={t('jobs.prep.practice')}>
          <p className="qv-job-aside">{t('jobs.prep.practiceDesc')}</p>
          <Button type="primary" onClick={begin('/practice')}>
            {t('jobs.prep.practice')}
          </Button>
        </Card>
        <Card headingLevel={3} title={t('jobs.prep.interview')}>
          <p className="qv-job-aside">{t('jobs.prep.interviewDesc')}</p>
          <Button onClick={begin('/interview-config')}>{t('jobs.prep.interview')}</Button>
        </Card>
      </div>
      <ResumesMissing />
      {/* The list of an earlier read may lack the newest. */}
      {isKnown && (resume || isSuccess || !job.defaultResumeId) && (
        <Note icon={<FileTextOutlined />}>{resumeLine(resume)}</Note>
      )}
      <section className="qv-job-section">
        <h3>{t('jobs.prep.historyTitle')}</h3>
        {job.interviews.length === 0 ? (
          <p className="qv-job-aside">{t('jobs.prep.historyEmpty')}</p>
        ) : (
          <ul className="qv-job-rows">
            {job.interviews.map((session) => (
              <SessionRow key={session.id} session={session} />
            ))}
          </ul>
        )}
      </section>
      {focus.length > 0 && (
        <section className="qv-job-section">
          <h3>{t('jobs.prep.focus')}</h3>
          <ul className="qv-job-rows">
            {[...new Set(focus)].map((line) => (
              <li key={line}>{line}</li>
            ))}
          </ul>
        </section>
      )}
    </Panel>
  );
}

function SessionRow({ session }: { session: JobInterviewSummary }) {
  const navigate = useNavigate();
  const isPractice = session.mode === 'PRACTICE';
  // Anything that is not a practice goes to the history page, with or without a report. The report
  // id changes just the button's words, and a practice is offered as a review even without one.
  const page = isPractice ? '/practice/report' : '/history';
  const kind = t(isPractice ? 'jobs.prep.practiceTag' : 'jobs.prep.interviewTag');
  return (
    <li>
      <RowMark icon={isPractice ? <CommentOutlined /> : <AudioOutlined />} />
      <div>
        <strong>{joinPresent([kind, session.round])}</strong>
        <div className="qv-job-aside">
          {joinPresent([shortTimeText(session.startedAt), ...interviewExtras(session)])}
        </div>
      </div>
      <Button
        type="link"
        size="small"
        onClick={() => navigate(`${page}/${encodeURIComponent(session.id)}`)}
      >
        {t(isPractice || session.reportId ? 'jobs.prep.viewReview' : 'jobs.prep.viewRecord')}
      </Button>
    </li>
  );
}

function resumeLine(resume: Resume | undefined): string {
  // Reached without a résumé only if the job names none or a successful read did not find it.
  if (!resume) return t('jobs.prep.noFinalResume');
  const suffix = isTailoredResume(resume) ? t('jobs.prep.tailoredSuffix') : '';
  return t('jobs.prep.resumeLine', { name: resume.fileName, suffix });
}
