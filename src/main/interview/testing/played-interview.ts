import { vi } from 'vitest';
import type { CaptureError } from '#shared/audio/capture';
import type { InterviewStartRequest } from '#shared/interview/context';
import type { HeartbeatResult } from '#shared/interview/heartbeat';
import { parseTranscriptDrain, type TranscriptDrain } from '#shared/interview/transcript-drain';
import { FakeClock } from '#shared/time/testing/fake-clock';
import { LiveContext } from '../../activity/live-context';
import { Ending } from '../ending';
import { InterviewSlot } from '../interview-slot';
import { Launches } from '../launches';

export const ID = '11111111-1111-4111-8111-111111111111';

/** What takes time around an interview. */
type Wait = 'binding' | 'page' | 'capture' | 'stop' | 'save' | 'hand-over' | 'beat';

/** The owner of interviews among played windows, devices and server, which note what they are told. */
export function playInterviews() {
  for (const level of ['warn', 'error'] as const) vi.spyOn(console, level).mockReturnValue();
  const clock = new FakeClock(0);
  const live = new LiveContext();
  const story: string[] = [];
  const barriers: TranscriptDrain[] = [];
  const held = new Map<Wait, Promise<boolean>>();
  const world = {
    practiceActive: false,
    captureError: null as CaptureError | null,
    pageAcknowledges: true,
    beatReply: {} as HeartbeatResult,
    shownTime: '',
    floating: undefined as { onClosed(): void } | undefined,
  };
  const note = (line: string) => (): void => void story.push(line);
  const wait = async (what: Wait): Promise<boolean> => held.get(what) ?? true;

  function tell(name: string, ...[payload]: readonly unknown[]): boolean {
    const barrier = parseTranscriptDrain(payload);
    if (barrier) {
      story.push('barrier');
      barriers.push(barrier);
      if (world.pageAcknowledges) queueMicrotask(() => ending.acknowledge(barrier));
    } else if (name === 'interview:timer') {
      world.shownTime = (payload as { formatted: string }).formatted;
    } else {
      const words = name === 'interview:context-changed' ? [] : Object.values(payload ?? {});
      story.push([name, ...words].join(' '));
    }
    return true;
  }

  const slot = new InterviewSlot({
    clock,
    live,
    windows: {
      hasFloating: () => world.floating !== undefined,
      openFloating(onClosed) {
        story.push('floating opened');
        world.floating = { onClosed };
        return wait('page');
      },
      raiseFloating: note('floating raised'),
      closeFloating() {
        if (world.floating) story.push('floating closed');
        // A window takes a moment to close.
        if (world.floating) clock.setTimeout(world.floating.onClosed, 10);
        world.floating = undefined;
      },
      tellFloating: (name, ...args) => world.floating !== undefined && tell(name, ...args),
      tellAll: tell,
      minimizeMain: note('main minimized'),
      restoreMain: ({ inFront }) => void story.push(inFront ? 'main in front' : 'main restored'),
      announceEnd: (notice) => void story.push(`main told ${JSON.stringify(notice)}`),
    },
    hearing: {
      stopPreview: note('preview stopped'),
      setContext: ({ token, interviewId }) => live.set(token, interviewId),
      start() {
        story.push('capture started');
        return wait('capture');
      },
      captureError: () => world.captureError,
      async stop(keep = {}) {
        story.push(['capture stopped', ...Object.keys(keep)].join(' '));
        await wait('stop');
      },
      pause: note('recognition paused'),
      resume: note('recognition resumed'),
      abort: () => {},
      prepareReport: (_id, options) => note(options ? 'report, if any' : 'report'),
      giveUpReport: () => {},
    },
    screenshots: {
      offer: note('screenshots on'),
      withdraw: note('screenshots off'),
      forgetLogin: () => {},
    },
    ends: {
      async bindOwner(_token, interviewId) {
        if (!(await wait('binding'))) throw new Error('NATIVE_END_SCOPE_UNAVAILABLE');
        return { interviewId, ownerId: 'owner' };
      },
      commit(_whose, seconds, options) {
        story.push(`end recorded ${seconds} s${options?.notify ? ', with notice' : ''}`);
        return { durable: true, sent: new Promise(() => {}) };
      },
      answersOf: () => [],
      keepAnswers: (_whose, rounds) =>
        void story.push(`kept ${rounds.map(({ roundNum }) => roundNum)}`),
    },
    linkToServer: () => ({
      async sendBeat(_sequence, paused) {
        story.push(paused ? 'beat paused' : 'beat');
        await wait('beat');
        return world.beatReply;
      },
      voidPhonePair: () => {},
    }),
    async saveRounds(rounds) {
      if (!(await wait('save'))) throw new Error('refused');
      story.push(`saved ${rounds.map(({ roundNum }) => roundNum)}`);
      return [];
    },
    async keepUnsavedRounds() {
      const asked = world.floating;
      if (!asked) return;
      await wait('hand-over');
      if (world.floating === asked) story.push('unsaved rounds kept');
    },
    invalidateKnowledgeHistory: () => {},
    isPracticeActive: () => world.practiceActive,
    setInterviewActive: (active) => void story.push(active ? 'active' : 'inactive'),
    noteFinished: () => {},
    reportError: ({ kind, message }) => void story.push(`${kind}: ${message}`),
  });
  live.onAuthExpired((errorCode) => slot.loginExpired(errorCode));
  const launches = new Launches(slot);
  const ending = new Ending(slot);

  function start(request: Partial<InterviewStartRequest> = {}): Promise<boolean> {
    return launches.start({ ...request, interviewId: request.interviewId ?? ID, token: 'token' });
  }

  /** All that has happened since it was last asked for. */
  const news = (): string[] => story.splice(0);

  return {
    clock,
    live,
    world,
    slot,
    launches,
    ending,
    barriers,
    start,
    news,
    async runFor(seconds: number): Promise<void> {
      await start();
      await clock.advance(seconds * 1000);
      news();
    },
    fail: (what: Wait): void => void held.set(what, Promise.resolve(false)),
    /** Gives what lets it go on, and succeed. */
    hold(what: Wait): () => Promise<void> {
      let goOn = (_succeeds: boolean): void => {};
      held.set(
        what,
        new Promise((resolve) => {
          goOn = resolve;
        }),
      );
      return () => {
        goOn(true);
        return clock.advance(0);
      };
    },
    mend: (): void => held.clear(),
    closeFloatingByHand(): void {
      const window = world.floating;
      world.floating = undefined;
      window?.onClosed();
    },
  };
}
