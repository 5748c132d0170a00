import { useNavigate } from 'react-router-dom';
import { shortTimeText } from '#shared/resumes/resume-group';
import type { ScheduleInterviewLink } from '#shared/schedule/round';
import { lastedText } from '#shared/schedule/time-texts';
import { t } from '#shared/text/i18n';
import { LineButton } from '../round-controls';
import { Fact, Section } from './section';

export function recordPath({ id, mode }: ScheduleInterviewLink): string {
  return `${mode === 'LIVE' ? '/history' : '/practice/report'}/${encodeURIComponent(id)}`;
}

/** The interviews and practices that were started from a round. */
export function RecordsSection({ sessions }: { sessions: readonly ScheduleInterviewLink[] }) {
  const navigate = useNavigate();
  if (sessions.length === 0) return null;
  return (
    <Section title={t('schedule.drawer.records')}>
      {sessions.map((session) => {
        const { id, mode, startedAt, reportId } = session;
        const isLive = mode === 'LIVE';
        const open = (
          <LineButton onClick={() => navigate(recordPath(session))}>
            {t(isLive && !reportId ? 'schedule.drawer.viewRecord' : 'schedule.drawer.report')}
          </LineButton>
        );
        return (
          <Fact key={id} label={t(`schedule.drawer.${isLive ? 'live' : 'mock'}`)} action={open}>
            {`${shortTimeText(startedAt)}${isLive ? lastedText(session) : ''}`}
          </Fact>
        );
      })}
    </Section>
  );
}
