/*
 * Carries out one action on an export request and gives back the fields of its row that changed.
 * Each call takes the sign-in of the moment, builds a client for it with the journal of that
 * owner, and disposes of the client at the end. Saving asks for the state first, has the core
 * write the file, and asks again if that fails.
 */
import type { SignInScope } from '#shared/api/sign-in-scope';
import {
  type AccountExportRecord,
  demandOfExport,
  isExportTerminal,
} from '#shared/history/account-export';
import { AccountExportClient } from '#shared/history/account-export-client';
import {
  type AccountExportReceipt,
  accountExportJournal,
} from '#shared/history/account-export-journal';
import { api } from '../../frame/api/api';
import { renewSession } from '../../frame/api/renew-session';
import { core } from '../../frame/bridge';
import { whileSignedIn } from '../../frame/hooks/use-signed-in-id';
import { lastingStorage } from '../../frame/lasting-storage';
import type { AccountExportRow } from './export-rows';

/**
 * 'create' and 'cancel' are also the names of the client's methods, called as `client[action]()`;
 * rename them together.
 */
export type ExportAction = 'create' | 'query' | 'cancel' | 'save';

function signInScope(): SignInScope {
  const scope = api.signInScope();
  demandOfExport(scope !== undefined, 'EXPORT_SCOPE_CHANGED');
  return scope;
}

const journalOf = ({ base, owner }: SignInScope) =>
  accountExportJournal(lastingStorage, base, owner);

export const getPendingAccountExports = (): AccountExportReceipt[] =>
  journalOf(signInScope()).load();

/** Does one thing about a request for whoever is signed in, and gives what is new about its row. */
export async function actOnExport(
  { requestKey, jobId }: AccountExportReceipt,
  action: ExportAction,
): Promise<Partial<AccountExportRow>> {
  // Taken once, so that key, journal and token belong to the same login throughout.
  const scope = signInScope();
  const client = new AccountExportClient({
    server: scope.server,
    requestKey,
    jobId,
    journal: journalOf(scope),
    isCurrent: whileSignedIn(scope.owner),
    onUnauthorized: renewSession,
  });
  try {
    // The `await` matters: without it `finally` would dispose of the client while the save still
    // runs.
    if (action === 'save') return await saveAccountExport(client, requestKey, scope.token);
    const status = await (action === 'query' ? client.refresh() : client[action]());
    return { jobId: status.id, status };
  } finally {
    client.dispose();
  }
}

async function saveAccountExport(
  client: AccountExportClient,
  requestKey: string,
  token: string,
): Promise<{ saved: boolean; status?: AccountExportRecord }> {
  const job = await client.refresh();
  if (isExportTerminal(job)) return { saved: false, status: job };
  demandOfExport(job.state === 'READY', 'EXPORT_NOT_READY');
  try {
    const { saved } = await core().invoke('export:account-data', {
      requestKey,
      jobId: job.id,
      token,
    });
    return { saved };
  } catch (cause) {
    // The job or the token may have ended while the dialog was open: that says more than any failure.
    const status = await client.refresh().catch(() => undefined);
    if (status && isExportTerminal(status)) return { saved: false, status };
    // A job that is still alive means the saving failed; no answer at all leaves the outcome open.
    throw new Error(status ? 'EXPORT_SAVE_FAILED' : 'EXPORT_UNCONFIRMED', { cause });
  }
}
