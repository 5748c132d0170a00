/*
 * Shows who is asking and what: the mascot with its state, a caption, the question and a button to
 * hear it again. The card and the avatar read the run state separately, the avatar by mapping the
 * flow's phase to a presenter state and that state to a tone. While the run is busy, a preparing
 * text takes the place of the question, and the caption changes with it.
 */
import { RedoOutlined } from '@ant-design/icons';
import { Button } from 'antd';
import { isSkipping } from '#shared/practice/flow';
import type { PracticeTurn } from '#shared/practice/records';
import {
  PRESENTER_STATES,
  type PresenterState,
  practiceKindLabel,
} from '#shared/practice/session-view';
import { t } from '#shared/text/i18n';
import { joinPresent } from '#shared/text/join-present';
import { AigcBadge } from '../../../frame/widgets/aigc-badge';
import { KoiMascot } from '../../../frame/widgets/koi-mascot';
import { StatusDot } from '../../../frame/widgets/status-dot';
import type { Tone } from '../../../frame/widgets/tone';
import { canReplay, replayQuestion } from '../reading';
import { isBusy, useRun, useRunState } from '../run';

/**
 * The Record type demands an entry for each presenter state, so adding a state fails to compile
 * until it has a tone.
 */
const TONES: Readonly<Record<PresenterState, Tone>> = {
  asking: 'warning',
  listening: 'info',
  typing: 'info',
  thinking: 'neutral',
  ended: 'neutral',
};

export function InterviewerCard() {
  const run = useRun();
  const turn = useRunState(({ flow }) => flow.turn);
  const isThinking = useRunState(isBusy);
  const skips = useRunState(({ flow }) => isSkipping(flow));
  const isReplayable = useRunState(canReplay);
  // The key is put together at run time, so a search for the full key won't find this use of it.
  const preparing = t(`practice.interviewer.${skips ? 'preparingFirst' : 'preparingNext'}`);
  // Before the first turn there is no question yet, and the heading says that the first one is
  // being prepared.
  const question = turn?.question ?? t('practice.interviewer.preparingFirst');

  return (
    <section
      className="qv-card qv-session-interviewer"
      aria-label={t('practice.interviewer.label')}
    >
      <InterviewerAvatar />
      <div className="qv-session-asked">
        <div>
          <AigcBadge kind="interviewer" />
          {turn && captionOf(turn, isThinking)}
        </div>
        <h2 aria-live="polite">{isThinking ? preparing : question}</h2>
        <div>
          <Button
            type="text"
            size="small"
            icon={<RedoOutlined aria-hidden />}
            disabled={!isReplayable}
            onClick={() => replayQuestion(run)}
          >
            {t('practice.interviewer.replay')}
          </Button>
          <AigcBadge kind="voice" />
        </div>
      </div>
    </section>
  );
}

function InterviewerAvatar() {
  // One state drives the data attribute, the tone and the label: "asking" gives the tone "warning"
  // and the text under practice.phase.asking.
  const state = useRunState(({ flow }) => PRESENTER_STATES[flow.phase]);
  return (
    <div className="qv-session-avatar" data-state={state} data-tone={TONES[state]}>
      <span>
        <KoiMascot state="acheng" size={84} />
      </span>
      <div role="status">
        <StatusDot tone={TONES[state]}>{t(`practice.phase.${state}`)}</StatusDot>
      </div>
    </div>
  );
}

function captionOf(turn: PracticeTurn, isThinking: boolean): string {
  const { mainIndex, followUpIndex, sourceLabel, kind } = turn;
  // A followUpIndex of 0 means the main question. With mainIndex 2 and followUpIndex 1 the caption
  // names follow-up 1 and leaves out the 2, and the kind isn't used as its source.
  const [number, usualSource] =
    followUpIndex > 0
      ? [t('practice.interviewer.followUp', { followUpIndex }), '']
      : [t('practice.interviewer.mainQuestion', { n: mainIndex }), practiceKindLabel(kind)];
  // Using || rather than ?? makes an empty source label fall back to the usual one too.
  return joinPresent([
    number,
    isThinking ? t('practice.interviewer.preparing') : sourceLabel || usualSource,
  ]);
}
