/*
 * Draws the newcomer's card from a checklist that is already worked out: a row for each step, with
 * a mark, a line of detail and, while the step is undone, whatever action it has. The upload, the
 * navigation and the permission dialog are handled here, while starting a practice and opening the
 * window guide go back to the caller. Which step is active is the model's decision; the rows only
 * follow it.
 */
import { CheckOutlined, LoadingOutlined } from '@ant-design/icons';
import { Button } from 'antd';
import { type ReactNode, useState } from 'react';
import { useNavigate } from 'react-router-dom';
import type { ChecklistStepId } from '#shared/home/checklist';
import { permissionCheck } from '#shared/permissions/permission-check';
import { resumeAcceptsImages } from '#shared/resumes/formats';
import { t } from '#shared/text/i18n';
import { onMac } from '../frame/bridge';
import { Card } from '../frame/widgets/card';
import { PermissionCheckDialog, usePrivacyStatus } from '../launch/index';
import { useResumeUpload } from '../resumes/index';
import type { HomeModel } from './home-model';
import './checklist-card.css';

/**
 * The model leaves the checklist undefined when it is not to be shown, so whoever renders the card
 * has to check for that first.
 */
type Checklist = NonNullable<HomeModel['checklist']>;

interface ChecklistCardProps {
  checklist: Checklist;
  onPractice(): void;
  onWindowGuide(): void;
}

/** The four things that a newcomer does before a first real interview. */
export function HomeChecklistCard({ checklist, onPractice, onWindowGuide }: ChecklistCardProps) {
  const { steps, doneCount, active, isParsing } = checklist;
  const navigate = useNavigate();
  const { upload, uploading, formats } = useResumeUpload();

  // Keyed by step, so a new step id does not compile without a row; the order on the page comes
  // from steps. Résumé and practice have a button only while they are the active step, which keeps
  // the card to one primary button at most. The two links do not wait for their turn.
  const rows: Record<ChecklistStepId, [detail: string, action: ReactNode]> = {
    resume: [
      resumeDetail(checklist, resumeAcceptsImages(formats)),
      active === 'resume' && (
        <Button type="primary" loading={uploading} disabled={uploading} onClick={() => upload()}>
          {t('home.checklist.uploadResume')}
        </Button>
      ),
    ],
    practice: [
      t('home.checklist.practiceMeta'),
      active === 'practice' && (
        <Button type="primary" loading={isParsing} disabled={isParsing} onClick={onPractice}>
          {t(isParsing ? 'home.checklist.readingResume' : 'home.checklist.practiceStart')}
        </Button>
      ),
    ],
    audio: [
      t('home.checklist.audioDesc'),
      link(t('home.checklist.audioAction'), () => navigate('/settings?section=devices')),
    ],
    window: [t('home.checklist.windowDesc'), link(t('home.checklist.windowAction'), onWindowGuide)],
  };

  return (
    <Card
      className="qv-checklist"
      variant={active ? 'next' : 'plain'}
      title={t('home.checklist.title')}
      extra={
        <span className="qv-home-muted">
          {t('home.checklist.progress', { done: doneCount, total: steps.length })}
        </span>
      }
    >
      <ol>
        {steps.map(({ id, done }) => {
          const [detail, action] = rows[id];
          // Tested before done in the mark, so a résumé that is being read spins even if its step
          // counts as done.
          const spins = id === 'resume' && isParsing;
          return (
            <li key={id} data-done={done} aria-current={id === active && 'step'}>
              <span className="qv-checklist-mark" data-spins={spins} aria-hidden>
                {spins ? <LoadingOutlined /> : done && <CheckOutlined />}
              </span>
              <div>
                <strong>{t(`home.checklist.${id}Title`)}</strong>
                {done && <span className="qv-visually-hidden">（{t('home.checklist.done')}）</span>}
                <p className="qv-home-muted">{detail}</p>
              </div>
              {!done && action}
            </li>
          );
        })}
      </ol>
      <div className="qv-checklist-foot">
        {onMac() && <PermissionLine />}
        <p>
          {t('home.checklist.haveReal')}
          {link(t('home.checklist.goConfigure'), () => navigate('/interview-config'))}
        </p>
      </div>
    </Card>
  );
}

/**
 * The dialog hangs on its own state and not on the number of missing permissions. So it stays open
 * when the last one is granted, while the line that led to it disappears.
 */
function PermissionLine() {
  const { status } = usePrivacyStatus();
  const [isChecking, setChecking] = useState(false);
  return (
    <>
      {status && permissionCheck(status).missing > 0 && (
        <p>
          {t('privacy.check.homeLine')}
          {link(t('privacy.check.homeAction'), () => setChecking(true))}
        </p>
      )}
      {isChecking && <PermissionCheckDialog onClose={() => setChecking(false)} />}
    </>
  );
}

/**
 * Calls the handler without the click event, so a handler never receives an argument that it did
 * not ask for.
 */
function link(label: string, onClick: () => void): ReactNode {
  return (
    <Button type="link" size="small" onClick={() => onClick()}>
      {label}
    </Button>
  );
}

/**
 * Parsing is asked first, since a résumé that is still being read can have a file name already and
 * would otherwise be called ready.
 */
function resumeDetail({ isParsing, fileName }: Checklist, acceptsImages: boolean): string {
  if (isParsing) return t('home.checklist.resumeParsing', { fileName: fileName ?? '' });
  if (fileName) return t('home.checklist.resumeReady', { fileName });
  return t(acceptsImages ? 'home.checklist.resumeNoneImage' : 'home.checklist.resumeNone');
}
