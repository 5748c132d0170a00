/*
 * Shows why a round has no proper answer and offers a way on from there. A failed answer is turned
 * by answerFailureView into a reason, an icon name and an action, from which AnswerFailureCard
 * takes its texts and its button. A failed screenshot has its own card with fixed parts and a new
 * capture as its action. Both end in FailureCard, which knows nothing about rounds.
 */
import {
  CalendarOutlined,
  DesktopOutlined,
  DisconnectOutlined,
  EditOutlined,
  ExclamationCircleOutlined,
  HourglassOutlined,
  LoginOutlined,
  ReloadOutlined,
  SafetyOutlined,
  ScissorOutlined,
} from '@ant-design/icons';
import { Button } from 'antd';
import type { ReactNode } from 'react';
import { type AnswerFailureView, answerFailureView } from '#shared/interview/answer-failure';
import type { QaRound } from '#shared/interview/qa-round';
import { SCREENSHOT_RETRY_LABEL } from '#shared/screenshot/failure';
import { t } from '#shared/text/i18n';
import { tryCore } from '../../frame/bridge';
import { useLive } from '../live/live-context';
import { regenerateCurrent } from '../live/rounds';
import { startScreenshot } from '../live/screenshots';
import './failure-cards.css';

/**
 * The Record type asks for an element for each icon name a failure view can have, so a new name
 * fails to compile until it is added here.
 */
const ICONS: Record<AnswerFailureView['icon'], ReactNode> = {
  'wifi-off': <DisconnectOutlined />,
  hourglass: <HourglassOutlined />,
  'log-in': <LoginOutlined />,
  'monitor-x': <DesktopOutlined />,
  'calendar-clock': <CalendarOutlined />,
  'shield-alert': <SafetyOutlined />,
};

export function AnswerFailureCard(props: { round: QaRound; onManualInput: () => void }) {
  const live = useLive();
  // The view is worked out from the failure reason alone. The round's answer is used separately,
  // as the message of the server.
  const view = answerFailureView(props.round.failureReason);
  const { reason, icon, action } = view;
  // One action means one button at most, and an action that matches none of the three leaves a
  // card with text alone. Retrying regenerates the current round, while manual input is handed
  // back to the owner of the pane.
  return (
    <FailureCard
      reason={reason}
      icon={ICONS[icon]}
      {...answerFailureTexts(view, props.round.answer.trim())}
    >
      {action === 'retry' && (
        <Button
          className="qv-answer-retry"
          type="primary"
          icon={<ReloadOutlined aria-hidden />}
          onClick={() => regenerateCurrent(live)}
        >
          {t('floating.answer.retry')}
        </Button>
      )}
      {action === 'relogin' && (
        <Button
          className="qv-answer-retry"
          type="primary"
          onClick={() => tryCore('app:open-route', '/login')}
        >
          {t('floating.answer.failure.relogin')}
        </Button>
      )}
      {action === 'manual' && (
        <Button icon={<EditOutlined aria-hidden />} onClick={props.onManualInput}>
          {t('floating.answer.failure.manual')}
        </Button>
      )}
    </FailureCard>
  );
}

/** No question was recognised, so the failure's title stands in the round in its place. */
export function ScreenshotFailureCard({ round }: { round: QaRound }) {
  return (
    <FailureCard
      reason="screenshot"
      icon={<ExclamationCircleOutlined />}
      title={round.question}
      description={round.screenshotFailureDetail}
    >
      <Button
        type="primary"
        icon={<ScissorOutlined aria-hidden />}
        onClick={() => startScreenshot()}
      >
        {SCREENSHOT_RETRY_LABEL}
      </Button>
    </FailureCard>
  );
}

/**
 * For "server" the message itself is the title: an answer of " Busy " is trimmed by the caller and
 * gives the title "Busy" with no description. Other reasons take a fixed title, and serverDesc
 * decides whether the message or a fixed text goes below it. The text keys are built from the
 * reason, so a new one needs its Title and Desc entries.
 */
function answerFailureTexts({ reason, serverDesc }: AnswerFailureView, serverMessage: string) {
  if (reason === 'server') return { title: serverMessage };
  return {
    title: t(`floating.answer.failure.${reason}Title`),
    description: serverDesc ? serverMessage : t(`floating.answer.failure.${reason}Desc`),
  };
}

interface FailureCardProps {
  reason: string;
  icon: ReactNode;
  title: string;
  /**
   * Undefined or empty leaves out the paragraph, so a blank server message draws no gap.
   */
  description?: string | undefined;
  children: ReactNode;
}

/**
 * The alert role lets screen readers announce the card when it appears, and the icon is hidden
 * from them because the title already says what happened.
 */
function FailureCard({ reason, icon, title, description, children }: FailureCardProps) {
  return (
    <div className="qv-answer-failure" role="alert" data-answer-failure={reason}>
      <strong>
        <span aria-hidden>{icon}</span>
        {title}
      </strong>
      {description && <p>{description}</p>}
      {children}
    </div>
  );
}
