import { useState } from 'react';
import { hasCode } from '#shared/knowledge/answers/strict';
import type { KnowledgeManagementClient } from '#shared/knowledge/management/client';
import { useLatest } from '../../frame/hooks/use-latest';
import { type FormName, useKeptForm, useRecalledForm } from '../../frame/session/form-memory';
import { useDeed } from './use-deed';

/** A time-out (408) is no decision. A journal that can't be read lets nothing be sent. */
const REFUSAL = /^KNOWLEDGE_(HTTP_4(?!08)|RECEIPT_INVALID|RECOVERY_REQUIRED)/;

type Phase =
  | 'editing'
  /** It may have been saved, so from here on the form only asks. */
  | 'submitted'
  /** It is known not to be saved: what was typed exists in this form alone. */
  | 'refused';

interface Kept<Draft> {
  draft: Draft;
  operationId: string;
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
  readonly phase: Phase;
  readonly busy: boolean;
  readonly error: string;
  /** Closing the form would lose something. */
  readonly holdsUnsaved: boolean;
  change(patch: Partial<Draft>): void;
  /** Sends the draft; once that may have reached the server, asks whether it was saved. */
  proceed(): void;
}

/** A form that is sent once, under an operation id of its own. */
export function useSubmission<Draft extends object>(
  options: SubmissionOptions<Draft>,
): Submission<Draft> {
  const { name, client, initial, send } = options;
  const latest = useLatest(options);
  const recalled = useRecalledForm(name)?.state;
  const [operationId] = useState(() => recalled?.operationId ?? crypto.randomUUID());
  const [draft, setDraft] = useState(recalled?.draft ?? initial);
  const [phase, setPhase] = useState(() =>
    recalled && mayHaveLeft(client, operationId) ? recalled.phase : 'editing',
  );
  const { busy, error, run } = useDeed(name, recalled?.error);
  useKeptForm(name, { draft, operationId, phase, error });

  function submit(): Promise<string | undefined> {
    setPhase('submitted');
    return send(draft, operationId);
  }

  async function check(): Promise<string | undefined> {
    return (await client.recoverOperation(operationId)).result.baseId ?? undefined;
  }

  function afterFailedSubmit(failure: unknown): void {
    setPhase(mayHaveLeft(client, operationId) ? phaseAfter(failure) : 'editing');
    latest().onFailed?.(failure);
  }

  const isChanged = Object.entries(initial).some(
    ([field, value]) => Reflect.get(draft, field) !== value,
  );
  return {
    draft,
    phase,
    busy,
    error,
    holdsUnsaved: isChanged && phase !== 'submitted',
    change: (patch) => setDraft((before) => ({ ...before, ...patch })),
    proceed() {
      const onSaved = (baseId?: string): void => latest().onSaved(baseId);
      void (phase === 'editing' ? run(submit, onSaved, afterFailedSubmit) : run(check, onSaved));
    },
  };
}

function mayHaveLeft(client: KnowledgeManagementClient, operationId: string): boolean {
  try {
    return client.pendingOperations().some((entry) => entry.operationId === operationId);
  } catch {
    return true;
  }
}

function phaseAfter(failure: unknown): Phase {
  // The server hasn't looked at it, and will take it under the same id with the renewed token.
  if (hasCode(failure, 'KNOWLEDGE_HTTP_401')) return 'editing';
  return failure instanceof Error && REFUSAL.test(failure.message) ? 'refused' : 'submitted';
}
