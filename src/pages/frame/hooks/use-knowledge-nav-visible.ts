import { useEffect, useEffectEvent, useState } from 'react';
import { knowledgeEntryVisible, probeKnowledge } from '#shared/knowledge/probe';
import { api } from '../api/api';
import type { AsyncViewScope } from './async-view-scope';
import { useAsyncViewScope } from './use-async-view-scope';

/** Whether the sidebar leads to the knowledge bases. Asked anew with every page that is opened. */
export function useKnowledgeNavVisible(path: string): boolean {
  const scope = useAsyncViewScope('knowledge-navigation');
  const [last, setLast] = useState<{ scope: AsyncViewScope; visible: boolean }>();
  const visible = last?.scope === scope && last.visible;

  const ask = useEffectEvent((scope: AsyncViewScope, path: string) => {
    // The entry of the page that people are on doesn't disappear from under them.
    if (visible && path.startsWith('/knowledge')) return;
    const isWanted = scope.begin('capabilities');
    if (!isWanted()) return;
    void probeKnowledge(api.getKnowledgeCapabilities()).then((probe) => {
      if (isWanted()) setLast({ scope, visible: knowledgeEntryVisible(probe) });
    });
  });
  useEffect(() => ask(scope, path), [scope, path]);

  return visible;
}
