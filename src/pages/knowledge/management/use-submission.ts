import { useState } from 'react';
import { hasCode } from '#shared/knowledge/answers/strict';
import type { KnowledgeManagementClient } from '#shared/knowledge/management/client';
import type { ManagementReceipt } from '#shared/knowledge/management/journal';
import { useLatest } from '../../frame/hooks/use-latest';
import { type FormName, useKeptForm, useRecalledForm } from '../../frame/session/form-memory';
import { useDeed } from './use-deed';

type Phase =
  | { kind: 'editing' }
  | { kind: 'sending' }
  /** It may have been saved, so the form only asks until the server has told. */
  | { kind: 'submitted'; receipt: ManagementReceipt };

const EDITING: Phase = { kind: 'editing' };

interface Attempt<Draft> {
  draft: Draft;
  operationId: string;
}

interface Kept<Draft> {
  draft: Draft;
  attempt: Attempt<Draft> | undefined;
  phase: Phase;
  error: string;
}

interface SubmissionOptions<Draft> {
  /** Says what the form is about: under it the form outlives a new token. */
  name: FormName<Kept<Draft>>;
  client: KnowledgeManagementClient;
  initial: Draft;
  /** Gives the id of the base that it has made, if it makes one. */
  send(draft: Draft, operationId: string): Promise<string | undefined>;
  onSaved(baseId?: string): void;
  onFailed?(failure: unknown): void;
}

export interface Submission<Draft> {
  readonly draft: Draft;
  readonly phase: Phase['kind'];
  readonly busy: boolean;
  readonly error: string;
  /** Closing the form would lose something. */
  readonly holdsUnsaved: boolean;
  change(patch: Partial<Draft>): void;
  clearError(): void;
  /** Sends the draft; while that may have reached the server, asks whether it was saved. */
  proceed(): void;
}

/** A form whose draft is saved once, however often it has to be sent. */
export function useSubmission<Draft extends object>(
  options: SubmissionOptions<Draft>,
): Submission<Draft> {
  const { name, client, initial, send } = options;
  const latest = useLatest(options);
  const recalled = useRecalledForm(name)?.state;
  const [draft, setDraft] = useState(recalled?.draft ?? initial);
  const [attempt, setAttempt] = useState(recalled?.attempt);
  const [phase, setPhase] = useState(() =>
    recalled?.phase.kind === 'sending'
      ? phaseAfter(client, recalled.attempt)
      : (recalled?.phase ?? EDITING),
  );
  const { busy, error, run, clearError } = useDeed(name, recalled?.error);
  const holdsUnsaved = !isSame(draft, initial);
  useKeptForm(name, { draft, attempt, phase, error }, { holdsUnsaved });

  function submit(): void {
    // The server answers a repeated id with what it has under it, which is the old text.
    const isRepeat = attempt && isSame(draft, attempt.draft);
    const next = isRepeat ? attempt : { draft, operationId: crypto.randomUUID() };
    void run(
      () => {
        if (!isRepeat) forget(client, attempt);
        setAttempt(next);
        setPhase({ kind: 'sending' });
        return send(draft, next.operationId);
      },
      (baseId) => latest().onSaved(baseId),
      (failure) => {
        // Nothing was sent, though an earlier attempt may still be in the journal.
        const isUnsent = hasCode(failure, 'KNOWLEDGE_FILE_CHANGED');
        setPhase(isUnsent ? EDITING : phaseAfter(client, next));
        latest().onFailed?.(failure);
      },
    );
  }

  function ask(receipt: ManagementReceipt): void {
    void run(
      () => client.recoverOperation(receipt),
      ({ baseId }) => latest().onSaved(baseId ?? undefined),
      (failure) => {
        if (hasCode(failure, 'KNOWLEDGE_OPERATION_UNKNOWN')) setPhase(EDITING);
      },
    );
  }

  return {
    draft,
    phase: phase.kind,
    busy,
    error,
    holdsUnsaved,
    change: (patch) => setDraft((before) => ({ ...before, ...patch })),
    clearError,
    proceed() {
      if (phase.kind === 'submitted') ask(phase.receipt);
      else submit();
    },
  };
}

/** What is still in the journal may have been saved. */
function phaseAfter(
  client: KnowledgeManagementClient,
  attempt: Attempt<unknown> | undefined,
): Phase {
  const receipt = journaled(client, attempt);
  return receipt ? { kind: 'submitted', receipt } : EDITING;
}

/** The server didn't know it, and its text has been replaced: nothing is left to ask about. */
function forget(client: KnowledgeManagementClient, attempt: Attempt<unknown> | undefined): void {
  const receipt = journaled(client, attempt);
  if (receipt) client.forgetOperation(receipt);
}

function journaled(
  client: KnowledgeManagementClient,
  attempt: Attempt<unknown> | undefined,
): ManagementReceipt | undefined {
  try {
    return client.pendingOperations().find((one) => one.operationId === attempt?.operationId);
  } catch {
    // A journal that can't be read lets nothing be sent.
    return undefined;
  }
}

const isSame = (one: object, other: object): boolean =>
  Object.entries(one).every(([field, value]) => Reflect.get(other, field) === value);
