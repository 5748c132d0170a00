import * as v from 'valibot';
import type { DeviceClass, InterviewRecord } from '#shared/api/interview';
import { read } from '../body';
import type { Caller } from '../people/sessions';
import { type Area, type Call, type Endpoints, Refusal } from '../routes';
import type { World } from '../world';
import { endInterview, interviewOf, refuseIfTakenOver } from './interviews';

const Count = v.pipe(v.number(), v.integer(), v.minValue(0));
const Key = v.pipe(v.string(), v.nonEmpty());

const Beat = v.strictObject({
  sequence: v.pipe(Count, v.minValue(1)),
  paused: v.boolean(),
  edge: v.exactOptional(v.literal(true)),
  lastActionAgoSeconds: v.exactOptional(Count),
});

const AnswerStyle = v.strictObject({
  answerDepth: Key,
  answerTone: Key,
  positionTrack: v.exactOptional(Key),
});

/** What the server hears of an interview or a practice while it runs. */
export function liveInterviews(world: World) {
  const { sessions, lastBeats } = world;
  const running = (call: Call) =>
    runningInterviewOf(world, sessions.callerOf(call), call.params.id ?? '');

  const endpoints: Endpoints = {
    'GET /knowledge/interviews/{id}/recovery-scope': (call) => {
      const { id = '' } = call.params;
      const { userId } = interviewOf(world, sessions.callerOf(call), id);
      return { protocolVersion: 1, interviewId: id, ownerId: userId };
    },

    'PUT /interviews/{id}/heartbeat': (call) => {
      const { id } = running(call);
      const { sequence, paused } = read(Beat, call.body);
      // A beat that was overtaken on its way says nothing new.
      const latest = lastBeats.get(id)?.sequence ?? 0;
      if (sequence > latest) lastBeats.set(id, { sequence, paused });
      return { sequence: Math.max(sequence, latest) };
    },

    'PUT /interviews/{id}/answer-style': (call) => {
      running(call);
      return read(AnswerStyle, call.body);
    },
  };

  function endAll(): InterviewRecord[] {
    const open = [...world.interviews.values()].filter(({ status }) => status === 'IN_PROGRESS');
    return open.map((interview) => endInterview(world, interview));
  }

  const steer = {
    /** The server itself ends whatever runs. */
    endAll: (): void => void endAll(),
    /** Another device goes on with whatever runs. */
    takeOver(by: DeviceClass): void {
      for (const { id } of endAll()) world.takenOverBy.set(id, by);
    },
  };
  return { endpoints, steer } satisfies Area;
}

/** Refuses, in the words that the application knows, an interview that doesn't run here any more. */
export function runningInterviewOf(world: World, caller: Caller, id: string): InterviewRecord {
  const interview = interviewOf(world, caller, id);
  refuseIfTakenOver(world, interview);
  if (interview.status !== 'IN_PROGRESS') throw new Refusal(403, '面试已结束');
  return interview;
}
