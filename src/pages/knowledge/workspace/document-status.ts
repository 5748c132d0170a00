/*
 * Turns the enabled flag and the versions of one document into a toned label, and into a note for
 * the time that the latest version isn't the current one.
 */
import type { DocumentListEntry } from '#shared/knowledge/documents';
import { t } from '#shared/text/i18n';
import type { Tone } from '../../frame/widgets/tone';
import { knowledgeStateLabel } from '../management/texts';

type Facts = Pick<DocumentListEntry, 'enabled' | 'currentVersion' | 'latestVersion'>;

export function documentStatus({ enabled, currentVersion, latestVersion }: Facts): {
  tone: Tone;
  text: string;
} {
  // The order matters: a disabled document is neutral even with a current version, and a current
  // version counts as ready even if the latest one failed. The latest state shows just when there
  // is no current version, as QUEUED if there is no latest either.
  if (!enabled) return { tone: 'neutral', text: t('knowledge.page.disabled') };
  if (currentVersion) return { tone: 'success', text: t('knowledge.state.ready') };
  const state = latestVersion?.state ?? 'QUEUED';
  return { tone: state === 'FAILED' ? 'error' : 'info', text: knowledgeStateLabel(state) };
}

/** Says that answers still use the version before the latest. */
export function newerVersionNote({ currentVersion, latestVersion }: Facts): string | undefined {
  if (!currentVersion || !latestVersion || latestVersion.id === currentVersion.id) return undefined;
  return t('knowledge.page.newVersionState', { state: knowledgeStateLabel(latestVersion.state) });
}
