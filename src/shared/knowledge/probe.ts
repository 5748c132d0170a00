import type { KnowledgeCapabilities } from '#shared/api/capabilities';
import { isNotOffered } from '#shared/api/failure';
import { isRecord } from '#shared/base/is-record';

/** What is known of the server's knowledge bases for the present user. */
export type KnowledgeProbe =
  | { kind: 'known'; acceptNewData: boolean; hasData: boolean }
  /** This server has none. */
  | { kind: 'absent' }
  | { kind: 'unknown' };

type Offer = Pick<KnowledgeCapabilities, 'acceptNewData' | 'hasData'>;

/** Waits for a request for the capabilities, and never fails itself. */
export function probeKnowledge(capabilities: Promise<Offer>): Promise<KnowledgeProbe> {
  return capabilities.then(knowledgeProbeFromCaps).catch(knowledgeProbeFromError);
}

export function knowledgeProbeFromCaps(caps: Offer): KnowledgeProbe {
  return {
    kind: 'known',
    acceptNewData: caps.acceptNewData === true,
    hasData: caps.hasData === true,
  };
}

export function knowledgeProbeFromError(error: unknown): KnowledgeProbe {
  return { kind: knowledgeEndpointAbsent(error) ? 'absent' : 'unknown' };
}

export function knowledgeHasData(probe: KnowledgeProbe): boolean {
  return probe.kind === 'known' && probe.hasData;
}

/** A server that couldn't say takes nothing away from people. */
export function knowledgeEntryVisible(probe: KnowledgeProbe): boolean {
  return probe.kind === 'known' ? probe.acceptNewData || probe.hasData : probe.kind === 'unknown';
}

function knowledgeEndpointAbsent(error: unknown): boolean {
  // The knowledge client puts the status into its message.
  const message = isRecord(error) && typeof error.message === 'string' ? error.message : '';
  const inMessage = /^KNOWLEDGE_HTTP_(\d{3})$/.exec(message)?.[1];
  return isNotOffered(inMessage ? { status: Number(inMessage) } : error);
}
