/*
 * Joins the facts, the run through the steps, the microphone, the résumés and the position into
 * the one object the page draws from. The facts start the run, the run's step switches the
 * microphone hook on, and all of it together decides the primary action. Buttons and keys go
 * through the same table of deeds, so both have the same effect.
 */
import { useEffect, useEffectEvent, useState } from 'react';
import { useSearchParams } from 'react-router-dom';
import { micAction } from '#shared/guides/setup';
import { FIRST_PRACTICE_QUESTIONS } from '#shared/home/checklist';
import { anyResumeParsing, isParsedResume, positionFromResume } from '#shared/resumes/resume';
import { useWindowEvent } from '../../frame/dom-events';
import { useResumeParsePolling, useResumes, useResumeUpload } from '../../resumes/index';
import { useGuideEnv } from '../guide-env';
import { isKitOverlayOpen, keyActionOf } from '../key-action';
import { type Deed, primaryAction } from './primary-action';
import { useMicrophoneStep } from './use-microphone-step';
import { useOnboardingFacts } from './use-onboarding-facts';
import { useSetupRun } from './use-setup-run';

export type Onboarding = ReturnType<typeof useOnboarding>;

/** All that the page of the first steps shows and does. */
export function useOnboarding() {
  const manual = useSearchParams()[0].get('manual') === '1';
  const { platform } = useGuideEnv();
  const { facts, micStatus, refreshPermissions } = useOnboardingFacts();
  const { run, marks, endStep, later, giveUp } = useSetupRun(facts, manual);
  const stepId = run.step?.id;
  const microphone = useMicrophoneStep(stepId === 'mic', micStatus, refreshPermissions);

  const { resumes, isKnown } = useResumes();
  useResumeParsePolling();
  const upload = useResumeUpload();
  const [uploadCount, setUploadCount] = useState(0);
  // A count rather than a flag: a second upload changes it again and so runs the effect below once
  // more.
  const noteUpload = (succeeded: boolean) => succeeded && setUploadCount((count) => count + 1);
  // Whoever has skipped ahead while the file was on its way stays where they are.
  const afterUpload = useEffectEvent(() => stepId === 'resume' && endStep('done'));
  useEffect(() => {
    if (uploadCount > 0) afterUpload();
  }, [uploadCount]);

  // Undefined means untouched, and the résumé's position shows through. An emptied field is '' and
  // stays empty, since ?? passes over only null and undefined.
  const [typedPosition, setPosition] = useState<string>();
  const readPosition = positionFromResume(resumes.find(isParsedResume)?.parsedData);
  const position = typedPosition ?? readPosition;
  // Is true only once the list is known. The upload count covers the time in which a new résumé
  // isn't in the list yet.
  const noResume = isKnown && resumes.length === 0 && uploadCount === 0;
  const resumeIndex = run.steps.findIndex(({ id }) => id === 'resume');
  const mic = micAction(micStatus, platform);

  // The Record type demands a function for each Deed, so a new one in primary-action.ts doesn't
  // compile until it is handled here. The spread brings requestMic and openMicSettings.
  const deeds: Record<Deed, () => unknown> = {
    ...microphone,
    advance: () => endStep('done'),
    skip: () => endStep('skipped'),
    upload: () => upload.upload().then(noteUpload),
    backToResume: () => run.goTo(resumeIndex),
    startPractice() {
      // Typing "  Nurse " passes on "Nurse". With blanks alone this is '', and spreading that adds
      // no position at all.
      const named = position.trim() && { position: position.trim() };
      const prefill = { ...named, questionCount: FIRST_PRACTICE_QUESTIONS };
      endStep('done', '/practice?from=onboarding', { prefill, autoStart: true });
    },
  };
  const primary = primaryAction({
    stepId,
    micAction: mic,
    resumeDone: uploadCount > 0 || (manual && facts?.hasResume === true),
    uploading: upload.uploading,
    noResume,
    hasResumeStep: resumeIndex >= 0,
    parsing: anyResumeParsing(resumes),
  });

  useWindowEvent('keydown', (event) => {
    const action = keyActionOf(event);
    // A dialog over the page, such as the question about statistics, has the keys to itself.
    if (!action || isKitOverlayOpen()) return;
    // Closing works even during the checking, but "next" needs an open run and a deed, so it does
    // nothing while the button is disabled. Keys that aren't used keep their normal effect.
    if (action === 'close') later();
    else if (action === 'next' && run.open && primary.deed) deeds[primary.deed]();
    else return;
    event.preventDefault();
  });

  return {
    run,
    marks,
    primary,
    deeds,
    later,
    giveUp,
    mic,
    noResume,
    uploading: upload.uploading,
    formats: upload.formats,
    uploadFile: (file: File) => upload.uploadFile(file).then(noteUpload),
    position,
    isPositionFromResume: readPosition !== '' && position === readPosition,
    setPosition,
  };
}
