import { emptyGuideRecord, markCompleted, markDontRemind } from '#shared/guides/record';
import { GUIDE_REGISTRY } from '#shared/guides/registry';
import { guideKey } from '#shared/guides/store';

/** The page storage of somebody who has been through the main window's guides, and wants them no more. */
export function knownGuides(userId: string): Record<string, string> {
  const entries = GUIDE_REGISTRY.filter(({ surface }) => surface === 'main').map(
    ({ id, version }) => {
      const record = markDontRemind(markCompleted(emptyGuideRecord(), version), 0);
      return [guideKey(id, userId), JSON.stringify(record)];
    },
  );
  return Object.fromEntries(entries);
}
