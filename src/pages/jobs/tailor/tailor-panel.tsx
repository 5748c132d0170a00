/*
 * Decides what the tailoring tab of a job shows: a notice, the offer to tailor, a review or a
 * final version. `useTailoredVersion` supplies the selected version with its review and
 * `dispatch`, and `useVersionWork` gets that same `dispatch`, so requests and decisions meet in
 * one review. Generating, and switching away from unsaved work, first put a `Question` into state,
 * and its `act` runs only when the dialog is confirmed.
 */
import { App } from 'antd';
import { type ReactNode, useState } from 'react';
import type { JobTargetCapabilities } from '#shared/api/capabilities';
import { hasDescription, type JobTargetDetail } from '#shared/jobs/job-target';
import type { TailoredResume } from '#shared/jobs/tailor';
import { holdsWork, isPreview } from '#shared/jobs/tailor-review';
import { isParsedResume, isTailoredResume } from '#shared/resumes/resume';
import { t } from '#shared/text/i18n';
import { useOpening } from '../../frame/hooks/use-opening';
import { ConfirmDialog } from '../../frame/widgets/dialog';
import { LoadErrorCard } from '../../frame/widgets/load-error-card';
import { useResumes } from '../../resumes/index';
import { Panel } from '../drawer/panel';
import { FinalVersion } from './final-version';
import { LineReview } from './line-review';
import { TailorIntro, TailorNotice } from './tailor-intro';
import { useTailoredVersion } from './use-tailored-version';
import { useVersionWork } from './use-version-work';
import { VersionHead, VersionSwitcher } from './version-head';
import './tailor-panel.css';

interface TailorPanelProps {
  job: JobTargetDetail;
  caps: JobTargetCapabilities | null;
  /**
   * Only the starting value of the choice: `useState` reads it once, so a later change of this
   * prop doesn't replace what was picked.
   */
  proposedBaseId: string | undefined;
  /** With the version that has just been made final. */
  onChanged: (finalId?: string) => void;
  onGoPrep: () => void;
}

interface Question {
  title: string;
  text: string;
  deed: string;
  act: () => void;
}

/** Has a résumé rewritten for one job, and lets the candidate decide over every line. */
export function TailorPanel(props: TailorPanelProps) {
  const { job, caps, proposedBaseId, onChanged, onGoPrep } = props;
  const { message } = App.useApp();
  const versions = useTailoredVersion(job, onChanged);
  const { selectedId, review, dispatch } = versions;
  const work = useVersionWork(job, selectedId, dispatch, onChanged);
  const { resumes, isKnown: knowsResumes } = useResumes();
  const [pickedBaseId, setPickedBaseId] = useState(proposedBaseId);
  const [question, setQuestion] = useState<Question | null>(null);

  // Capabilities that aren't known yet count as available; once they are known, only an explicit
  // true does.
  const canGenerate = caps === null || caps.generationAvailable === true;
  const bases = resumes.filter((resume) => isParsedResume(resume) && !isTailoredResume(resume));
  const baseWith = (wanted: unknown) => bases.find(({ id }) => id === wanted);
  // Each id is looked up among the present bases, so a deleted one falls through. With bases A and
  // B, a pick of the deleted C and a default of B, the result is B; without any bases it is
  // undefined.
  const base = baseWith(pickedBaseId) ?? baseWith(job.defaultResumeId) ?? bases[0];

  // Without a base it only explains: that there is no usable résumé if they have been read, or
  // else that one should be chosen.
  function askToGenerate(baseId: string | null | undefined, again: boolean): void {
    if (!baseId) {
      message.info(t(knowsResumes ? 'jobs.tailor.noParsedResume' : 'jobs.tailor.chooseResume'));
      return;
    }
    // Searched in all résumés, not just the bases, with a general word if the name isn't to be
    // found.
    const name = resumes.find(({ id }) => id === baseId)?.fileName ?? t('jobs.tailor.original');
    setQuestion({
      title: t(again ? 'jobs.tailor.regenerateTitle' : 'jobs.tailor.generateTitle'),
      text: t(again ? 'jobs.tailor.regenerateContent' : 'jobs.tailor.generateContent', { name }),
      deed: t('jobs.tailor.generate'),
      act: () => void versions.generate(baseId),
    });
  }

  /** What a version was made from may have been deleted since, or not be readable any more. */
  function askToRegenerate({ baseResumeId }: TailoredResume): void {
    // Until the résumés are known, nobody can tell whether the old base is gone, so its id is
    // taken as it is. After that, a base that is missing gives way to the current choice.
    askToGenerate(knowsResumes ? (baseWith(baseResumeId) ?? base)?.id : baseResumeId, true);
  }

  function switchTo(versionId: string): void {
    const act = (): void => versions.choose(versionId);
    // Without a loaded review, or with one that holds no work, there is nothing to lose and the
    // switch happens at once.
    if (review && holdsWork(review)) {
      const [title, text] = [t('jobs.tailor.unsavedTitle'), t('jobs.tailor.unsavedContent')];
      setQuestion({ title, text, deed: t('jobs.tailor.switchAnyway'), act });
    } else {
      act();
    }
  }

  // The order of the checks is the priority: a running generation hides even a selected version,
  // and a review is drawn only after the cases without a version or a review have returned.
  function view(): ReactNode {
    if (versions.generating) {
      return (
        <TailorNotice busy title="jobs.tailor.generatingTitle" text="jobs.tailor.generatingDesc" />
      );
    }
    if (!selectedId) {
      // Asked only when no version is selected, so versions made earlier stay open to a job that
      // has lost its description.
      if (!hasDescription(job)) {
        return <TailorNotice title="jobs.tailor.noJdTitle" text="jobs.tailor.noJdDesc" />;
      }
      return (
        <TailorIntro
          bases={bases}
          baseId={base?.id}
          knowsBases={knowsResumes}
          canGenerate={canGenerate}
          onPick={setPickedBaseId}
          onGenerate={() => askToGenerate(base?.id, false)}
        />
      );
    }

    // Also shown while a version loads or has failed to, so that the candidate can go to another
    // one.
    const switcher = (
      <VersionSwitcher
        job={job}
        selectedId={selectedId}
        shown={review?.version}
        onPick={switchTo}
      />
    );
    if (!review) {
      return (
        <Panel>
          {switcher}
          {versions.loadFailed ? (
            <LoadErrorCard title={t('jobs.tailor.loadFailed')} onRetry={versions.retry} />
          ) : (
            <TailorNotice busy text="jobs.loading" />
          )}
        </Panel>
      );
    }

    const head = (
      <>
        {switcher}
        <VersionHead job={job} review={review} />
      </>
    );
    const shared = { head, review, work, canGenerate, dispatch };
    if (!isPreview(review)) return <LineReview {...shared} />;
    return (
      <FinalVersion
        {...shared}
        hasDescription={hasDescription(job)}
        onRegenerate={() => askToRegenerate(review.version)}
        onGoPrep={onGoPrep}
      />
    );
  }

  return (
    <>
      {view()}
      <QuestionDialog question={question} onClose={() => setQuestion(null)} />
    </>
  );
}

/**
 * The words come from `subject`, but `open` and the deed from `question`. That way the dialog
 * keeps its text while it fades, when the question is already null.
 */
function QuestionDialog({ question, onClose }: { question: Question | null; onClose: () => void }) {
  const { subject } = useOpening(question);
  if (!subject) return null;
  return (
    <ConfirmDialog
      open={question !== null}
      title={subject.title}
      confirmLabel={subject.deed}
      onCancel={onClose}
      onConfirm={() => {
        // A second click finds the button while it fades, and no question.
        question?.act();
        onClose();
      }}
    >
      {subject.text}
    </ConfirmDialog>
  );
}
