/*
 * Collects a base's name, a question with its answer, or a file, and sends it as one submission.
 * The draft, its phase and the operation id come from useSubmission; SubmissionDialog gets the
 * same object and the list of blockers that hold the form back. `send` picks the client call by
 * the kind and by whether there is a file. The same calls serve new documents and new versions,
 * told apart by `editing`.
 */
import { Checkbox, Input, type InputRef } from 'antd';
import { type KeyboardEvent, useEffect, useState } from 'react';
import {
  demand,
  KNOWLEDGE_NAME_MAX,
  KNOWLEDGE_QA_MAX,
  KNOWLEDGE_TITLE_MAX,
} from '#shared/knowledge/checks';
import type { KnowledgeManagementClient } from '#shared/knowledge/management/client';
import { type KnowledgeIntakeFacts, knowledgeIntakeBlockers } from '#shared/launch/start-blockers';
import { type TextKey, t } from '#shared/text/i18n';
import { isComposing } from '../../frame/dom-events';
import { Field } from '../../frame/widgets/field';
import { SubmissionDialog } from '../management/submission-dialog';
import { useSubmission } from '../management/use-submission';
import { FilePicker } from './file-picker';
import './intake.css';

export type IntakeKind = KnowledgeIntakeFacts['kind'];

const TITLES: Record<IntakeKind, Record<'fresh' | 'editing', TextKey>> = {
  BASE: { fresh: 'knowledge.newBase', editing: 'knowledge.newBase' },
  QA: { fresh: 'knowledge.addQa', editing: 'knowledge.editQa' },
  FILE: { fresh: 'knowledge.uploadDoc', editing: 'knowledge.replaceFile' },
};

/** The document that gets a new version, as it was last read. */
export interface EditedDocument {
  documentId: string;
  /**
   * Goes out with the new version, to say which state of the document the edit was based on.
   */
  expectedRevision: number;
  /**
   * A null question or answer opens as an empty field.
   */
  question: string | null;
  answer: string | null;
}

/**
 * One shape for all three kinds; fields a kind doesn't show keep their initial values.
 */
interface Draft {
  name: string;
  question: string;
  answer: string;
  file: File | undefined;
  consent: boolean;
}

interface KnowledgeIntakeDialogProps {
  kind: IntakeKind;
  baseId: string;
  client: KnowledgeManagementClient;
  editing?: EditedDocument;
  onClose(): void;
  /** The server has taken it; it may still be working on it. */
  onSaved(baseId?: string): void;
  /** It may have been saved all the same. */
  onFailed(): void;
}

/**
 * What is typed then takes its place. Only as the form opens: each return to the window is a focus,
 * too, and would move the caret.
 */
function selectSuggestion(field: InputRef | null): void {
  // Being defined outside the component, this ref callback keeps its identity, so React calls it
  // when the field mounts and not at each render. On unmount it gets null and selects nothing. A
  // recalled draft with another name isn't selected either.
  if (field?.input?.value === t('knowledge.intake.defaultName')) field.select();
}

/**
 * A file that was saved again after it had been chosen can't be read, and its request would fail as if
 * there were no network. What has been read can be sent, whatever happens on the disk.
 */
async function inMemory(file: File): Promise<File> {
  // A failed read becomes undefined, so that `demand` reports it under its own code. An empty file
  // passes, since a buffer of length zero is still an object.
  const bytes = await file.arrayBuffer().catch(() => undefined);
  demand(bytes, 'KNOWLEDGE_FILE_CHANGED');
  return new File([bytes], file.name, { type: file.type });
}

/** Makes a base, or puts a pair or a file into one. Each opening is one operation. */
export function KnowledgeIntakeDialog(props: KnowledgeIntakeDialogProps) {
  const { kind, baseId, client, editing, onClose, onSaved, onFailed } = props;
  // Created once per opened dialog and shared by its attempts; closing the dialog aborts whatever
  // file is under way.
  const [leaving] = useState(() => new AbortController());
  useEffect(() => () => leaving.abort(), [leaving]);
  const submission = useSubmission<Draft>({
    name: `knowledge-intake:${kind}:${editing?.documentId ?? baseId}`,
    client,
    initial: {
      name: t('knowledge.intake.defaultName'),
      question: editing?.question ?? '',
      answer: editing?.answer ?? '',
      file: undefined,
      consent: false,
    },
    // Returns an id only for a new base, which onSaved hands on. Consent isn't among the fields
    // taken from the draft: it counts for the blockers and isn't sent.
    async send({ name, question, answer, file }, operationId) {
      // Trimmed here and not while typing, so a space between two words can be entered.
      if (kind === 'BASE') return (await client.createBase(name.trim(), operationId)).id;
      // For a new document both `documentId` and `expectedRevision` are undefined.
      const intake = {
        operationId,
        documentId: editing?.documentId,
        expectedRevision: editing?.expectedRevision,
      };
      if (file) {
        const { signal } = leaving;
        const held = await inMemory(file);
        // Reading the file can't be interrupted, so the dialog may have closed meanwhile. Without
        // this check, the upload call would still be made after the user had left.
        signal.throwIfAborted();
        await client.uploadFile(baseId, { ...intake, file: held, fileName: held.name, signal });
      } else await client.saveQa(baseId, { ...intake, question, answer });
      return undefined;
    },
    onSaved,
    onFailed,
  });
  const { draft, change } = submission;
  // Any phase other than editing locks the fields, also the one in which the result is unknown:
  // what is shown must stay what was sent.
  const isLocked = submission.phase !== 'editing';
  // The keys are widened to plain strings so that the entry for a long question can join the list.
  const blockers = knowledgeIntakeBlockers({ kind, ...draft }).map((key) => ({
    key: String(key),
    text: t(`knowledge.intakeBlockers.${key}`, { max: KNOWLEDGE_QA_MAX }),
  }));
  // The question has its own limit besides the one for both texts together. Its notice goes first.
  // The field has no maxLength, as that would cut a pasted text without a word.
  if (draft.question.length > KNOWLEDGE_TITLE_MAX) {
    const text = t('knowledge.intakeBlockers.questionTooLong', { max: KNOWLEDGE_TITLE_MAX });
    blockers.unshift({ key: 'questionTooLong', text });
  }
  const bound = (field: 'name' | 'question' | 'answer') => ({
    value: draft[field],
    readOnly: isLocked,
    // Passes on just the changed field; the computed key makes it a patch such as { answer: '…' }.
    onChange: ({ target }: { target: { value: string } }) => change({ [field]: target.value }),
  });

  function proceedByKey(event: KeyboardEvent): void {
    // The key that has opened the form may still be held.
    if (event.repeat || isComposing(event) || blockers.length > 0) return;
    // Enter skips the submit button, so the blockers had to be checked by hand above.
    submission.proceed();
  }

  return (
    <SubmissionDialog
      title={t(TITLES[kind][editing ? 'editing' : 'fresh'])}
      submission={submission}
      submitLabel={t(
        kind === 'BASE' ? 'knowledge.intake.createBase' : 'knowledge.intake.saveProcess',
      )}
      submittedNote={t('knowledge.intake.submittedNote')}
      discardTexts="knowledge.intake"
      blockers={blockers}
      isLongSend={kind === 'FILE'}
      lead={editing && <p className="qv-knowledge-quiet">{t('knowledge.intake.replaceNote')}</p>}
      onClose={onClose}
    >
      {kind === 'BASE' && (
        <Field label={t('knowledge.baseName')}>
          <Input
            ref={selectSuggestion}
            autoFocus
            maxLength={KNOWLEDGE_NAME_MAX}
            onPressEnter={proceedByKey}
            {...bound('name')}
          />
        </Field>
      )}
      {kind === 'QA' && (
        <>
          <Field label={t('knowledge.intake.question')}>
            <Input autoFocus {...bound('question')} />
          </Field>
          <Field
            label={t('knowledge.intake.answer')}
            hint={
              <span aria-live="polite">
                {t('knowledge.intake.charCount', {
                  n: draft.question.length + draft.answer.length,
                })}
              </span>
            }
          >
            <Input.TextArea rows={7} {...bound('answer')} />
          </Field>
        </>
      )}
      {kind === 'FILE' && (
        <FilePicker
          file={draft.file}
          disabled={isLocked}
          onPick={(file) => {
            // The error may be about the file that is being replaced, and would otherwise stay on
            // beside the new one.
            submission.clearError();
            change({ file });
          }}
        />
      )}
      {kind !== 'BASE' && (
        <>
          <div className="qv-knowledge-quiet qv-intake-terms">
            <strong>{t('knowledge.intake.referenceOnly')}</strong>
            <p>{t('knowledge.intake.processingNote')}</p>
          </div>
          <Checkbox
            checked={draft.consent}
            disabled={isLocked}
            onChange={({ target }) => change({ consent: target.checked })}
          >
            {t('knowledge.intake.consent')}
          </Checkbox>
        </>
      )}
    </SubmissionDialog>
  );
}
