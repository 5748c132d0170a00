import { App, Button } from 'antd';
import { useNavigate } from 'react-router-dom';
import { at } from '#shared/api/call';
import { PRACTICE_TURN_TIMEOUT_MS } from '#shared/api/time-limits';
import { type ConflictPurpose, practiceConflictText } from '#shared/practice/config';
import { isRunning } from '#shared/practice/records';
import { t } from '#shared/text/i18n';
import { api } from '../../frame/api/api';
import { tryCore } from '../../frame/bridge';
import { useQuestion } from '../../frame/hooks/use-question';
import { useAuthStore } from '../../frame/session/auth-store';
import { Dialog } from '../../frame/widgets/dialog';

const PRACTICES_LOOKED_AT = 50;

type ConflictResult = 'cancelled' | 'none' | 'resumed' | 'ended';

/** For a start that was refused because a practice still runs: go back to that one, or end it. */
export function usePracticeConflict() {
  const { message } = App.useApp();
  const navigate = useNavigate();
  const { question, ask } = useQuestion<string, 'resume' | 'end'>();

  async function showPracticeConflict(purpose: ConflictPurpose): Promise<ConflictResult> {
    const listed = await api
      .getInterviews(1, PRACTICES_LOOKED_AT, 'PRACTICE')
      .catch(() => undefined);
    const running = listed?.data.find(isRunning);
    if (!running) {
      if (listed) void message.info(t('practice.states.alreadyEnded'));
      else void message.error(t('practice.states.notFound'));
      return listed ? 'none' : 'cancelled';
    }

    // How far it has come is only an addition to the question, which somebody waits for.
    const session = await api
      .getPracticeSession(running.id, { timeoutMs: PRACTICE_TURN_TIMEOUT_MS })
      .catch(() => undefined);
    const mainIndex = session?.current?.mainIndex ?? null;
    const questionCount = session?.questionCount ?? null;
    const choice = await ask(
      practiceConflictText({ ...running, mainIndex, questionCount }, purpose),
    );
    if (!choice) return 'cancelled';
    if (choice === 'resume') {
      void navigate(at`/practice/session/${running.id}`);
      return 'resumed';
    }
    if (!(await endPractice(running.id, purpose))) {
      void message.error(t('practice.states.ending'));
      return 'cancelled';
    }
    void message.success(
      t(purpose === 'live' ? 'practice.states.endedShort' : 'practice.states.endedNew'),
    );
    return 'ended';
  }

  const conflictDialog = question && (
    <Dialog
      open
      width={420}
      title={t('practice.activeExists')}
      onClose={() => question.answer()}
      footer={
        <>
          <Button onClick={() => question.answer('resume')}>
            {t('practice.report.backToPractice')}
          </Button>
          <Button type="primary" onClick={() => question.answer('end')}>
            {t('practice.session.end')}
          </Button>
        </>
      }
    >
      {question.subject}
    </Dialog>
  );
  return { showPracticeConflict, conflictDialog };
}

/**
 * The core comes first, since it may still hold the session, or an answer that has to go before the end.
 * A live interview waits for no such answer longer than the core tries it.
 */
async function endPractice(sessionId: string, purpose: ConflictPurpose): Promise<boolean> {
  const { token, user } = useAuthStore.getState();
  const practice = { sessionId, ownerId: user?.id ?? '', token: token ?? '' };
  const result = await tryCore('practice:end', practice);
  if (result?.ended) return true;
  if (result && purpose === 'practice') return false;
  return api.endPracticeSession(sessionId).then(
    () => true,
    () => false,
  );
}
