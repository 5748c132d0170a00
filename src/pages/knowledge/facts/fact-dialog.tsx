/*
 * Asks for the details of a personal fact, such as project, role and dates, and confirms it to the
 * server together with the chosen excerpt. The draft and the phase of sending live in
 * useSubmission, and the fields write to it through change. Linking the fact to a résumé project
 * is optional: ticking it shows ResumeBinding, which draws on the lists from useResumeChoices.
 * SubmissionDialog gets the blockers and the hold that stand against submitting.
 */
import { Button, Checkbox, Input, Select } from 'antd';
import { hasCode } from '#shared/knowledge/answers/strict';
import type { ExpectedVersion } from '#shared/knowledge/documents';
import type { PersonalFactSelection } from '#shared/knowledge/excerpt-selection';
import { FACT_PROJECT_MAX, FACT_ROLE_MAX } from '#shared/knowledge/facts';
import type { KnowledgeManagementClient } from '#shared/knowledge/management/client';
import { type KnowledgeFactFacts, knowledgeFactBlockers } from '#shared/launch/start-blockers';
import { t } from '#shared/text/i18n';
import { DateField } from '../../frame/widgets/date-field';
import { Field, FieldRow } from '../../frame/widgets/field';
import { Warning } from '../management/parts';
import { SubmissionDialog } from '../management/submission-dialog';
import { type Submission, useSubmission } from '../management/use-submission';
import { type ResumeChoices, useResumeChoices } from './use-resume-choices';

/**
 * Whether there are projects to choose from is left out, because it follows from the loaded lists
 * and is added when the blockers are worked out.
 */
type Draft = Omit<KnowledgeFactFacts, 'projectsAvailable'>;

/**
 * A project id counts only within its résumé, so the two are cleared together.
 */
const NO_PROJECT = { resumeId: '', projectId: '' };
const EMPTY: Draft = {
  project: '',
  role: '',
  startedOn: '',
  endedOn: '',
  ongoing: false,
  binding: false,
  confirmed: false,
  ...NO_PROJECT,
};

/**
 * The excerpt is fixed while the dialog is open: its offsets and text are shown and sent, but
 * can't be changed here.
 */
interface PersonalFactDialogProps {
  client: KnowledgeManagementClient;
  expected: ExpectedVersion;
  excerpt: PersonalFactSelection;
  onClose(): void;
  onSaved(): void;
  /** It may have been saved all the same. */
  onFailed(): void;
}

export function PersonalFactDialog({
  client,
  expected,
  excerpt,
  onClose,
  onSaved,
  onFailed,
}: PersonalFactDialogProps) {
  const { start, end, text } = excerpt;
  // The name holds the version and the range, so characters 10 to 25 of version v1 give
  // knowledge-fact:v1:10-25, and another excerpt gets a name of its own.
  const submission = useSubmission<Draft>({
    name: `knowledge-fact:${expected.versionId}:${start}-${end}`,
    client,
    initial: EMPTY,
    // Offsets and text are sent together, so the server can compare the excerpt with its own copy.
    // Ongoing work sends null as its end, even if the draft still holds a date; that date is back
    // when the box is unticked. The résumé ids go along only when linking is ticked.
    async send(sent, operationId) {
      await client.confirmPersonalFact(expected, {
        operationId,
        start,
        end,
        expectedExcerpt: text,
        project: sent.project,
        role: sent.role,
        startedOn: sent.startedOn,
        endedOn: sent.ongoing ? null : sent.endedOn,
        ...(sent.binding && { resumeId: sent.resumeId, resumeProjectId: sent.projectId }),
      });
      return undefined;
    },
    onSaved,
    // The caller hears of every failure first. If the résumé project has changed, the choice and
    // the confirmation are also taken back and the lists read again, so that people confirm anew
    // what they now link. All other input stays. change and choices are declared further down,
    // which works because this runs only after the render that sets them.
    onFailed(failure) {
      onFailed();
      if (!hasCode(failure, 'KNOWLEDGE_RESUME_PROJECT_CHANGED')) return;
      change({ ...NO_PROJECT, confirmed: false });
      choices.reload();
    },
  });
  const { draft, change } = submission;
  // Gets the tick and the chosen résumé, as the projects on offer belong to that résumé.
  const choices = useResumeChoices(client, draft.binding, draft.resumeId);
  const projects = choices.offer?.projects ?? [];
  // An id in the draft isn't enough: it must be in the list as last loaded. While that loads, or
  // after it failed, this is false, and isHeld below then holds back a fact that is to be linked.
  const hasProject =
    projects.some(({ id }) => id === draft.projectId) && !choices.loading && !choices.error;
  // In any phase but editing the fields are locked, so that what is on screen stays what was sent.
  const isLocked = submission.phase !== 'editing';

  return (
    <SubmissionDialog
      title={t('knowledge.factDialog.title')}
      className="qv-fact-dialog"
      submission={submission}
      submitLabel={t('knowledge.factDialog.submit')}
      submittedNote={t('knowledge.factDialog.uncertain')}
      discardTexts="knowledge.factDialog"
      blockers={knowledgeFactBlockers({ ...draft, projectsAvailable: projects.length > 0 }).map(
        (key) => ({ key, text: t(`knowledge.factBlockers.${key}`) }),
      )}
      isHeld={draft.binding && !hasProject}
      onClose={onClose}
    >
      <div className="qv-knowledge-stack" data-tight>
        <p className="qv-knowledge-quiet">{t('knowledge.factDialog.scopeNote')}</p>
        <blockquote className="qv-knowledge-quote">{text}</blockquote>
      </div>
      <FieldRow>
        <Field label={t('knowledge.factDialog.project')}>
          <Input
            autoFocus
            value={draft.project}
            maxLength={FACT_PROJECT_MAX}
            readOnly={isLocked}
            onChange={({ target }) => change({ project: target.value })}
          />
        </Field>
        <Field label={t('knowledge.factDialog.role')}>
          <Input
            value={draft.role}
            maxLength={FACT_ROLE_MAX}
            readOnly={isLocked}
            onChange={({ target }) => change({ role: target.value })}
          />
        </Field>
      </FieldRow>
      <FieldRow>
        <Field label={t('knowledge.factDialog.startDate')}>
          <DateField
            value={draft.startedOn}
            disabled={isLocked}
            onChange={(startedOn) => change({ startedOn })}
          />
        </Field>
        <Field label={t('knowledge.factDialog.endDate')}>
          <DateField
            value={draft.endedOn}
            min={draft.startedOn}
            disabled={isLocked || draft.ongoing}
            onChange={(endedOn) => change({ endedOn })}
          />
        </Field>
      </FieldRow>
      <div className="qv-knowledge-line">
        <Checkbox
          checked={draft.ongoing}
          disabled={isLocked}
          onChange={({ target }) => change({ ongoing: target.checked })}
        >
          {t('knowledge.factDialog.ongoing')}
        </Checkbox>
        <Checkbox
          checked={draft.binding}
          disabled={isLocked}
          onChange={({ target }) => change({ binding: target.checked, ...NO_PROJECT })}
        >
          {t('knowledge.factDialog.resumeProject')}
        </Checkbox>
      </div>
      {draft.binding && <ResumeBinding submission={submission} choices={choices} />}
      <Checkbox
        checked={draft.confirmed}
        disabled={isLocked}
        onChange={({ target }) => change({ confirmed: target.checked })}
      >
        {t('knowledge.factDialog.confirm')}
      </Checkbox>
    </SubmissionDialog>
  );
}

/**
 * Lets people choose a résumé and then one of its projects. Choosing another résumé clears the
 * project, which would otherwise point into the former one. Both selects get null instead of an
 * empty id, and also while their list isn't there, so that the placeholder shows rather than a
 * bare id.
 */
function ResumeBinding({
  submission,
  choices,
}: {
  submission: Submission<Draft>;
  choices: ResumeChoices;
}) {
  const { draft, change } = submission;
  const { resumes, offer, loading, error } = choices;
  // Also locked while loading, since the options may be about to change.
  const disabled = submission.phase !== 'editing' || loading;
  // Lists that haven't been read are undefined, which isn't equal to 0, so the note appears only
  // for a list that came back empty.
  const hasNothing = !loading && !error && (resumes?.length === 0 || offer?.projects.length === 0);

  // Clears the choice before reading again, because the new lists may no longer hold it. Unlike
  // the failure handler above, it leaves the confirmation ticked.
  function reload(): void {
    change(NO_PROJECT);
    choices.reload();
  }

  return (
    <div className="qv-knowledge-stack qv-fact-binding" data-tight>
      <FieldRow>
        <Field label={t('knowledge.factDialog.resumeLabel')}>
          <Select
            placeholder={t('knowledge.factDialog.resumePlaceholder')}
            value={(resumes && draft.resumeId) || null}
            options={resumes ?? []}
            disabled={disabled}
            onChange={(resumeId) => change({ resumeId, projectId: '' })}
          />
        </Field>
        <Field label={t('knowledge.factDialog.projectLabel')}>
          <Select
            placeholder={t('knowledge.factDialog.projectPlaceholder')}
            value={(offer && draft.projectId) || null}
            options={
              offer?.projects.map(({ id, name, role }) => ({
                value: id,
                label: `${name} · ${role}`,
              })) ?? []
            }
            disabled={disabled || !offer?.projects.length}
            onChange={(projectId) => change({ projectId })}
          />
        </Field>
      </FieldRow>
      <Warning
        text={error}
        action={
          <Button size="small" disabled={disabled} onClick={reload}>
            {t('knowledge.factDialog.reload')}
          </Button>
        }
      />
      <div className="qv-knowledge-quiet">
        {hasNothing && <p>{t('knowledge.factDialog.noProjects')}</p>}
        {offer && offer.unavailableCount > 0 && (
          <p>{t('knowledge.factDialog.unavailableProjects', { n: offer.unavailableCount })}</p>
        )}
        <p>{t('knowledge.factDialog.linkNote')}</p>
      </div>
    </div>
  );
}
