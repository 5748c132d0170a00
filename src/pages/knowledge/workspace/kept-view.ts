import { create } from 'zustand';
import type { KnowledgeCapabilities } from '#shared/api/capabilities';
import type { ManagedBase } from '#shared/knowledge/bases';
import type { DocumentPage } from '#shared/knowledge/documents';
import { onSessionChanged } from '../management/client';

/** The lists that the page last showed, so that it has something to show when people come back. */
export interface KnowledgeView {
  caps: KnowledgeCapabilities;
  bases: ManagedBase[];
  baseId: string;
  /** Only ever the first page, and never that of a search. */
  page: DocumentPage | undefined;
}

const kept = create<{
  entry?: { key: string; view: KnowledgeView; stopListening(): void } | undefined;
}>()(() => ({}));

export function readKnowledgeView(key: string): KnowledgeView | undefined {
  const { entry } = kept.getState();
  return entry?.key === key ? entry.view : undefined;
}

/** It goes with the session, also when the page isn't open then. */
export function writeKnowledgeView(key: string, view: KnowledgeView): void {
  clearKnowledgeView();
  kept.setState({ entry: { key, view, stopListening: onSessionChanged(clearKnowledgeView) } });
}

export function clearKnowledgeView(): void {
  kept.getState().entry?.stopListening();
  kept.setState({ entry: undefined });
}
