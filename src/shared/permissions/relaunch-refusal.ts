import type { RelaunchRefusal } from '#shared/permissions/permission';

/** Facts about a page's request to start the application anew. */
export interface RelaunchRequest {
  hasWindow: boolean;
  senderIsMainWindow: boolean;
  senderFrame: unknown;
  mainFrame: unknown;
  interviewActive: boolean;
  practiceActive?: boolean;
}

/** The first reason against it, if there is any. */
export function relaunchRefusalOf(request: RelaunchRequest): RelaunchRefusal | undefined {
  if (!request.hasWindow) return 'no-window';
  if (!request.senderIsMainWindow) return 'sender-mismatch';
  if (!request.senderFrame) return 'frame-gone';
  if (!sameFrame(request.senderFrame, request.mainFrame)) return 'frame-mismatch';
  if (request.interviewActive) return 'interview-active';
  if (request.practiceActive) return 'practice-active';
  return undefined;
}

/** The shell may hand out two objects for one frame; their ids tell. */
function sameFrame(a: unknown, b: unknown): boolean {
  if (!a || !b) return false;
  if (a === b) return true;
  const one = a as { processId?: unknown; routingId?: unknown };
  const other = b as { processId?: unknown; routingId?: unknown };
  return (
    Number.isSafeInteger(one.processId) &&
    Number.isSafeInteger(one.routingId) &&
    one.processId === other.processId &&
    one.routingId === other.routingId
  );
}
