/*
 * Draws the page of the first steps from the single object that useOnboarding returns. While the
 * run has no step there is a loading view with a way out, and afterwards a rail beside one column
 * for the current step. The column finds its heading and content in a table by step id and hands
 * the whole object on to the content. Its main button runs whichever deed primary names, so the
 * rules for that button stay out of the markup.
 */
import { ArrowRightOutlined, CheckOutlined, UploadOutlined } from '@ant-design/icons';
import { Button } from 'antd';
import { type ComponentType, useEffect, useRef } from 'react';
import { type TextKey, t } from '#shared/text/i18n';
import { TitleBar } from '../../frame/layout/title-bar';
import { KoiMascot } from '../../frame/widgets/koi-mascot';
import { PageLoadingView } from '../../frame/widgets/page-loading-view';
import { GuideLiveAnnouncer } from '../announcer';
import type { GuideRunStep } from '../guide-runner';
import { MicStep, PracticeStep, ResumeStep, WelcomeStep } from './step-contents';
import { type Onboarding, useOnboarding } from './use-onboarding';
import '../../frame/layout/main-layout.css';
import './onboarding-page.css';

/**
 * The keys are the step ids of the guide. An id without an entry still works: the column then
 * shows the step's own title and body, with no special content.
 */
const STEPS: Readonly<Record<string, [heading: TextKey, content: ComponentType<Onboarding>]>> = {
  welcome: ['onboarding.v3.heading.welcome', WelcomeStep],
  mic: ['onboarding.v3.heading.mic', MicStep],
  resume: ['onboarding.v3.heading.resume', ResumeStep],
  practice: ['onboarding.v3.heading.practice', PracticeStep],
};

/**
 * A busy button has no icon of its own here, because its loading state already draws a spinner.
 */
const ICONS = {
  arrow: <ArrowRightOutlined aria-hidden />,
  upload: <UploadOutlined aria-hidden />,
  busy: undefined,
};

/** What a newcomer meets first: microphone, résumé, and from there into a first practice. */
export function OnboardingPage() {
  const onboarding = useOnboarding();
  const { run, giveUp } = onboarding;
  // The key on StepColumn mounts a new column for each step. Its focus effect therefore runs
  // again, and what a content keeps in its state, such as a refused drop, doesn't reach the next
  // step.
  return (
    <div className="qv-app-shell" data-sky="band">
      <div className="qv-onboarding">
        {run.step && <StepRail {...onboarding} />}
        <main>
          {run.step ? (
            <>
              <GuideLiveAnnouncer run={run} />
              <StepColumn key={run.step.id} step={run.step} onboarding={onboarding} />
            </>
          ) : (
            <div className="qv-onboarding-checking">
              <h1 className="qv-visually-hidden">{t('onboarding.title')}</h1>
              <PageLoadingView size={96} label={t('onboarding.checking')} />
              <Button type="link" onClick={giveUp}>
                {t('onboarding.remindLater')}
              </Button>
            </div>
          )}
        </main>
      </div>
      <TitleBar />
    </div>
  );
}

/**
 * The rail is hidden from screen readers, which get the position from the count in the column and
 * from the announcer.
 */
function StepRail({ run, marks }: Onboarding) {
  return (
    <div className="qv-onboarding-rail" aria-hidden>
      <strong>{t('onboarding.title')}</strong>
      <span>{t('onboarding.v3.railMeta', { n: run.total })}</span>
      <ol>
        {run.steps.map(({ id, title }, index) => {
          // Being current outranks a mark. A skipped step that is opened again loses its "skipped"
          // label while it is current, but a done one keeps its tick, because the tick looks at
          // the marks directly.
          const state = index === run.current ? 'current' : marks[id];
          return (
            <li key={id} data-state={state}>
              <b>{marks[id] === 'done' ? <CheckOutlined /> : index + 1}</b>
              {title}
              {state === 'skipped' && <small>{t('onboarding.v3.skipped')}</small>}
            </li>
          );
        })}
      </ol>
    </div>
  );
}

function StepColumn({ step, onboarding }: { step: GuideRunStep; onboarding: Onboarding }) {
  const { run, primary, deeds, later } = onboarding;
  const [headingKey, Content] = STEPS[step.id] ?? [];
  const heading = useRef<HTMLHeadingElement>(null);
  const button = useRef<HTMLButtonElement>(null);
  const isWaiting = primary.deed === undefined;
  useEffect(() => {
    // A résumé that has been read doesn't take the keys from somebody who is typing the position.
    if (document.activeElement instanceof HTMLInputElement) return;
    // A disabled button can't take the focus, so the heading gets it while something is under way;
    // its tabIndex of -1 allows that. Once a deed is there again, the effect reruns and the button
    // gets the focus back.
    (isWaiting ? heading : button).current?.focus({ preventScroll: true });
  }, [isWaiting]);

  return (
    <div className="qv-onboarding-step">
      <KoiMascot state="acheng" size={96} />
      <p className="qv-onboarding-count">
        {t('onboarding.v3.stepOf', { current: run.current + 1, total: run.total })}
      </p>
      <h1 ref={heading} tabIndex={-1}>
        {headingKey ? t(headingKey) : step.title}
      </h1>
      <div className="qv-onboarding-content">
        <p>{step.body}</p>
        {Content && <Content {...onboarding} />}
      </div>
      <div className="qv-onboarding-foot">
        <Button type="text" onClick={later}>
          {t('onboarding.v3.later')}
        </Button>
        <Button onClick={deeds.skip}>{t('onboarding.v3.skip')}</Button>
        <Button
          ref={button}
          type="primary"
          icon={ICONS[primary.icon]}
          iconPlacement="end"
          loading={primary.icon === 'busy'}
          disabled={isWaiting}
          onClick={primary.deed && deeds[primary.deed]}
        >
          {t(primary.label)}
        </Button>
      </div>
    </div>
  );
}
