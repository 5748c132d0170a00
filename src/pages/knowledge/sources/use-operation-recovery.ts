/*
 * Keeps the rows of an interview's operations whose outcome became unknown, and lets the user
 * recover, cancel or put away each. Rows come from `refresh`, which asks for the pending
 * operations, and in a live interview also from pushed updates. Both use `add`, which lists a key
 * once, and `change`, which alters a row in place. Rows are never taken out of the state, only
 * collapsed, so `listed` keeps matching them. Revision numbers hold back stale updates, and
 * `nextSnapshot` keeps an ended operation ended.
 */
import { useEffect, useEffectEvent, useRef, useState } from 'react';
import { isCanonicalUuid } from '#shared/base/uuid';
import {
  type KnowledgeRecoveryKind as Kind,
  RECOVERY_KINDS,
  type RecoverySnapshot,
  readPendingOperations,
  readRecoverablePendingOperations,
  readRecoverySnapshot,
} from '#shared/knowledge/answers/recovery';
import { isTerminal } from '#shared/knowledge/answers/status';
import type {
  KnowledgeAnswerUpdate,
  KnowledgeExpansionUpdate,
} from '#shared/knowledge/answers/updates';
import type { TextKey } from '#shared/text/i18n';
import { core } from '../../frame/bridge';
import { useAsyncViewScope } from '../../frame/hooks/use-async-view-scope';
import { useAuthStore } from '../../frame/session/auth-store';
import { useFreshWhileVisible } from './use-fresh-while-visible';

/** A live interview's screenshots have panels of their own. */
const LIVE_KINDS = ['answer', 'expansion'] as const;

type Action = 'recover' | 'cancel';

interface RecoveryRow {
  key: string;
  kind: Kind;
  snapshot: RecoverySnapshot;
  /** The number of the last live update that this row has taken over. */
  revision: number;
  /**
   * While set, `act` ignores further presses and `dropSettled` leaves the row alone.
   */
  busy: boolean;
  /** Put away by the user: it stays known, so that nothing brings it back. */
  collapsed?: boolean;
}

/** Operations that may have been cut off, and what can still be learned of them. */
export function useOperationRecovery(interviewId: string, historical: boolean) {
  const scope = useAsyncViewScope(`recovery:${interviewId}`);
  const token = useAuthStore((session) => session.token) ?? '';
  const [rows, setRows] = useState<readonly RecoveryRow[]>([]);
  /** The keys of the rows, drawn or not: an operation's next update can come before the next frame. */
  const listed = useRef(new Set<string>());
  const [error, setError] = useState<TextKey>();

  // `fields` gets the newest row inside the state updater, not the one last drawn, so changes made
  // in quick succession build on each other.
  const change = (key: string, fields: (row: RecoveryRow) => Partial<RecoveryRow>) =>
    setRows((all) => all.map((row) => (row.key === key ? { ...row, ...fields(row) } : row)));
  function add(row: RecoveryRow): void {
    if (listed.current.has(row.key)) return;
    listed.current.add(row.key);
    setRows((all) => [...all, row]);
  }

  /** An unknown outcome that is no longer pending: its question has been asked anew, and answered. */
  function dropSettled(kind: Kind, shown: readonly RecoveryRow[], pending: readonly string[]) {
    // `shown` holds the rows as drawn when the refresh began, so rows added since are not judged.
    // The newest row then decides: one that is busy or has ended stays, so a finished answer can
    // still be read.
    for (const { key, snapshot } of shown.filter((row) => row.kind === kind)) {
      if (pending.includes(snapshot.operationId)) continue;
      change(key, (row) => ({
        collapsed: row.collapsed || !(row.busy || isTerminal(row.snapshot.phase)),
      }));
    }
  }

  // A past interview uses one channel for all kinds and actions. A live one has a channel for each
  // family and action, and its state call names no interview; `refresh` gives the id to the reader
  // of the reply instead.
  function ask(kind: Kind, step: { action: 'state' } | { action: Action; operationId: string }) {
    if (historical)
      return core().invoke('knowledge-history:recover', { token, interviewId, kind, ...step });
    const family = kind === 'answer' ? 'knowledge-answer' : 'knowledge-expansion';
    return step.action === 'state'
      ? core().invoke(`${family}:state`)
      : core().invoke(`${family}:${step.action}`, step.operationId);
  }

  async function refresh(): Promise<void> {
    const stillWanted = scope.begin('pending');
    setError(undefined);
    try {
      // The kinds are asked one after another. If one fails, the rest are not asked, but rows
      // already added stay.
      for (const kind of historical ? RECOVERY_KINDS : LIVE_KINDS) {
        const state = await ask(kind, { action: 'state' });
        if (!stillWanted()) return;
        for (const id of readRecoverablePendingOperations(state, kind, interviewId))
          add(unknownOutcome(kind, id));
        dropSettled(kind, rows, readPendingOperations(state));
      }
    } catch {
      if (stillWanted()) setError('floating.recovery.loadFailed');
    }
  }
  useFreshWhileVisible(refresh);

  async function act({ key, kind, busy, snapshot: { operationId } }: RecoveryRow, action: Action) {
    if (busy) return;
    // Scoped by the row's key, so that work on one row doesn't displace work on another or a
    // refresh.
    const stillWanted = scope.begin(key);
    change(key, () => ({ busy: true }));
    try {
      const reply = await ask(kind, { action, operationId });
      const snapshot = readRecoverySnapshot(reply, kind, interviewId, operationId);
      // The row's `revision` stays as it was, because a reply carries no live number; later
      // updates are still compared with the last live one.
      if (stillWanted()) change(key, (row) => ({ snapshot: nextSnapshot(row, snapshot) }));
    } catch {
      if (stillWanted()) setError('floating.recovery.stillChecking');
    } finally {
      // Done whether or not the reply is still wanted, or the row would stay locked.
      change(key, () => ({ busy: false }));
    }
  }

  const onUpdate = useEffectEvent(
    (kind: Kind, update: KnowledgeAnswerUpdate | KnowledgeExpansionUpdate) => {
      const {
        revision,
        snapshot: { operationId, phase },
      } = update;
      if (update.interviewId !== interviewId || !isCanonicalUuid(operationId)) return;
      // Rows start at 0, so the first number that can be taken over is 1.
      if (!Number.isSafeInteger(revision) || revision < 1) return;
      // A new request may replace an operation listed here, so the pending ones are asked for
      // again. Without rows there is nothing to settle.
      if (phase === 'REQUESTING' && rows.length > 0) void refresh();
      const fresh = unknownOutcome(kind, operationId);
      // An operation that takes its ordinary course is no matter for this panel.
      if (phase !== 'RECOVERABLE' && !listed.current.has(fresh.key)) return;
      try {
        // Read before `add`, so that a snapshot that can't be read leaves no new row behind.
        const snapshot = readRecoverySnapshot(update.snapshot, kind, interviewId, operationId);
        add(fresh);
        change(fresh.key, (row) =>
          revision > row.revision ? { revision, snapshot: nextSnapshot(row, snapshot) } : {},
        );
      } catch {
        setError('floating.recovery.notVerified');
      }
    },
  );
  useEffect(() => {
    // A past interview gets no live updates; it relies on `refresh` and `act`.
    if (historical) return;
    const ends = LIVE_KINDS.map((kind) =>
      core().on(`knowledge-${kind}:update`, (update) => onUpdate(kind, update)),
    );
    return () => {
      for (const end of ends) end();
    };
  }, [historical]);

  return {
    rows: rows.filter(({ collapsed }) => !collapsed),
    error,
    refresh,
    act,
    collapse: ({ key }: RecoveryRow) => change(key, () => ({ collapsed: true })),
  };
}

function unknownOutcome(kind: Kind, operationId: string): RecoveryRow {
  const snapshot = {
    operationId,
    phase: 'RECOVERABLE',
    status: null,
    provisionalText: '',
  } as const;
  // The kind is part of the key, so equal ids of two kinds make two rows.
  return { key: `${kind}:${operationId}`, kind, snapshot, revision: 0, busy: false };
}

/** An operation that has ended never takes another phase. */
function nextSnapshot({ snapshot }: RecoveryRow, told: RecoverySnapshot): RecoverySnapshot {
  // After `COMPLETED`, a told `RECOVERABLE` is dropped, while another `COMPLETED` replaces the
  // snapshot.
  return isTerminal(snapshot.phase) && told.phase !== snapshot.phase ? snapshot : told;
}
