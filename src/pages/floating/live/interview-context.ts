import type { AppBridge } from '#shared/bridge/app-bridge';
import type { InterviewContext } from '#shared/interview/context';

/**
 * Gives a page the context of the interview that runs, or null, and of each that starts later. A page can
 * come before or after the start, so it both listens and asks; what it hears is the newer.
 */
export function subscribeInterviewContext(
  bridge: Pick<AppBridge, 'on' | 'invoke'>,
  apply: (context: InterviewContext | null) => void,
): () => void {
  let wantsReply = true;
  const stopListening = bridge.on('interview:context-changed', (context) => {
    wantsReply = false;
    if (context) apply(context);
  });
  bridge.invoke('interview:context').then(
    (context) => {
      if (wantsReply) apply(context);
    },
    () => {},
  );
  return () => {
    wantsReply = false;
    stopListening();
  };
}
