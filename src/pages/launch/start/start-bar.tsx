import { Button } from 'antd';
import { useNavigate } from 'react-router-dom';
import { ANSWER_TONE_PRESETS } from '#shared/launch/answer-presets';
import { answerProfileOf, type LaunchForm } from '#shared/launch/launch-form';
import type { InterviewStartBlocker } from '#shared/launch/start-blockers';
import type { StartFailureAction } from '#shared/launch/start-failure-card';
import { t } from '#shared/text/i18n';
import { joinPresent } from '#shared/text/join-present';
import { type ActionBlocker, ActionBlockers } from '../../frame/widgets/action-blockers';
import { Banner } from '../../frame/widgets/banner';
import { FootBar } from '../../frame/widgets/bars';
import { useWaysOut } from '../use-ways-out';
import { StartFailureCard } from './failure-card';
import { isUnderWay } from './start-state';
import type { Start } from './use-start';

const BLOCKERS_ID = 'interview-start-blockers';

interface StartBarProps {
  form: LaunchForm;
  start: Start;
  enabled: boolean;
  blockers: readonly InterviewStartBlocker[];
  onFillPosition(): void;
  onDropKnowledge(): void;
  onChangeOutput(): void;
}

/** The button, what it will start, why it can't yet, and what became of the last press. */
export function StartBar(props: StartBarProps) {
  const { form, start, enabled } = props;
  const { state } = start;
  const navigate = useNavigate();
  const { relogin, contactSupport } = useWaysOut();

  const toResumes = () => navigate('/resume');
  const fixes: Partial<Record<InterviewStartBlocker, ActionBlocker['actions']>> = {
    resumeParsing: [{ label: t('interview.blockers.viewResume'), onClick: toResumes }],
    noResume: [{ label: t('interview.blockers.uploadResume'), onClick: toResumes }],
    position: [{ label: t('interview.blockers.fillPosition'), onClick: props.onFillPosition }],
  };
  const blockers = (state.kind === 'launching' ? [] : props.blockers).map((key) => ({
    key,
    text: t(`interview.blockers.${key}`),
    actions: fixes[key] ?? [],
  }));

  const card = state.kind === 'failed' ? state.card : undefined;
  const remedies: Record<StartFailureAction, () => void> = {
    'start-here': () => start.request(card?.takeoverInterviewId),
    retry: () => start.request(),
    relogin,
    'start-without-knowledge'() {
      props.onDropKnowledge();
      start.dismiss();
    },
    'open-knowledge': () => navigate('/knowledge'),
    'change-output'() {
      start.dismiss();
      props.onChangeOutput();
    },
    contact: contactSupport,
  };

  const isBusy = isUnderWay(state);
  const label = state.kind === 'launching' || state.kind === 'checking' ? state.kind : 'start';
  return (
    <FootBar
      above={
        <>
          {/* They can go at any moment, and what stands below them keeps its place. */}
          <ActionBlockers
            id={BLOCKERS_ID}
            items={blockers}
            style={{ padding: 0, background: 'none' }}
          />
          {card && (
            <StartFailureCard
              card={card}
              onAction={(action) => remedies[action]()}
              onClose={start.dismiss}
            />
          )}
          {state.kind === 'refused' && (
            <Banner
              tone="error"
              onClose={start.dismiss}
              closeLabel={t('interview.config.startFailureClose')}
            >
              {t('interview.config.launchPreviousActive')}
            </Banner>
          )}
        </>
      }
    >
      {/* While it works it isn't `disabled`, which would take the keyboard's focus from it. */}
      <Button
        className="qv-start-button"
        type={card && card.kind !== 'elsewhere' ? 'default' : 'primary'}
        size="large"
        disabled={!enabled}
        loading={isBusy}
        aria-disabled={isBusy || !enabled}
        aria-describedby={blockers.length > 0 ? BLOCKERS_ID : undefined}
        onClick={() => start.request()}
      >
        {t(`interview.config.${label}`)}
      </Button>
      {form.position.trim() && form.round && <StartSummary form={form} />}
    </FootBar>
  );
}

function StartSummary({ form }: { form: LaunchForm }) {
  const { depths, answerDepth } = answerProfileOf(form);
  const depth = depths.find(({ key }) => key === answerDepth);
  const tone = ANSWER_TONE_PRESETS.find(({ key }) => key === form.answerTone);
  return (
    <div className="qv-start-summary">
      <strong>{joinPresent([form.company.trim(), form.position])}</strong>
      <span>{joinPresent([form.round, depth?.label, tone?.label])}</span>
    </div>
  );
}
