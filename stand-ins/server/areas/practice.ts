/*
 * Runs practice sessions from their creation through the closing of turns to the report. A session
 * has two parts under one id: the practice with its interviewer, and a row with status and times
 * that sits among the other interviews. Handlers get both from find, and answers and skips meet in
 * closeTurn. The report can be ordered only after the session has ended, and a timer then has it
 * written.
 */
import { randomUUID } from 'node:crypto';
import { readFileSync } from 'node:fs';
import { join } from 'node:path';
import type { PracticeCapabilities } from '#shared/api/capabilities';
import type { InterviewRecord } from '#shared/api/interview';
import type {
  PracticeAnswerRequest,
  PracticeReportOrder,
  PracticeStep,
} from '#shared/practice/records';
import { isParsedResume } from '#shared/resumes/resume';
import { CAPTURE_FOLDER } from '../../capture/recording';
import { read } from '../body';
import { wireTime } from '../clock';
import { ownRecord } from '../owned';
import { raw } from '../replies';
import { type Area, type Call, type Endpoints, Refusal } from '../routes';
import type { World } from '../world';
import { checkOwned, endInterview, refuseIfTakenOver } from './interviews';
import { noteSessionOfJob } from './jobs-records';
import { selectedVersions } from './knowledge/selection';
import { Answer, Creation, End, QUESTION_COUNTS, Rate, Skip } from './practice/bodies';
import { PracticeBook } from './practice/book';
import { Interviewer } from './practice/interviewer';
import { seedPractice } from './practice/seed';
import { noteSessionOfRound } from './schedule-records';

const REPORT_TAKES_MS = 1500;

/** Practice sessions and their reports. */
export function practice(world: World) {
  const { clock, sessions } = world;
  const book = new PracticeBook(world);
  seedPractice(world, book);
  const find = (call: Call) => book.find(sessions.callerOf(call), call.params.id ?? '');

  function create(call: Call): { id: string } {
    const caller = sessions.callerOf(call);
    const wanted = read(Creation, call.body);
    // Has to come before refuseIfActive: on a repeated request, the session made the first time
    // would count as active and turn the reply into a 409.
    const earlier = book.createdUnder(caller, wanted.requestKey);
    if (earlier) return { id: earlier.id };

    const resume = ownRecord(caller, world.resumes, wanted.resumeId, '简历不存在');
    if (!isParsedResume(resume)) {
      throw new Refusal(409, '简历还在解析', { errorCode: 'PRACTICE_RESUME_NOT_READY' });
    }
    checkOwned(world.jobTargets, caller, wanted.jobTargetId, '岗位不存在');
    checkOwned(world.rounds, caller, wanted.jobScheduleId, '日程不存在');
    // Called for its refusals; the ids it returns aren't needed here. A base that has no usable
    // documents stops the creation before anything is added.
    selectedVersions(world, caller, wanted.knowledgeSelection);
    refuseIfActive(caller.profile.id);

    const id = randomUUID();
    const { requestKey, position, company = '', round, jdContent = null } = wanted;
    const interviewer = new Interviewer(wanted, resume.parsedData?.projects?.[0]);
    book.add(
      { id, requestKey, interviewer, usesKnowledge: 'knowledgeSelection' in wanted },
      {
        id,
        userId: caller.profile.id,
        mode: 'PRACTICE',
        status: 'IN_PROGRESS',
        startedAt: wireTime(clock.now()),
        endedAt: null,
        durationSeconds: null,
        position,
        company,
        round,
        jdContent,
        resumeId: resume.id,
      },
    );
    noteSessionOfJob(world, wanted.jobTargetId, id);
    noteSessionOfRound(world, wanted.jobScheduleId, id);
    return { id };
  }

  // One running interview per person, whatever its mode, as world.interviews holds more than
  // practice. activeMode tells the application which kind is in the way.
  function refuseIfActive(ownerId: string): void {
    for (const { userId, status, mode: activeMode } of world.interviews.values()) {
      if (userId !== ownerId || status !== 'IN_PROGRESS') continue;
      throw new Refusal(409, '已有面试正在进行', {
        errorCode: 'INTERVIEW_ALREADY_ACTIVE',
        activeMode,
      });
    }
  }

  // Looks only among the turns that have been asked, so a question still to come gets a 404.
  function turnOf(call: Call) {
    const found = find(call);
    const asked = found.practice.interviewer.asked.find(({ turn }) => turn.id === call.params.turn);
    if (!asked) throw new Refusal(404, 'no such turn');
    return { ...found, asked };
  }

  // Closes a turn with an answer, or as skipped when there is none. requestKey makes it
  // repeatable: the same key gets the same step back, even after the session has ended, because
  // that check comes first.
  function closeTurn(call: Call, requestKey: string, answer?: PracticeAnswerRequest): PracticeStep {
    const { practice, row, asked } = turnOf(call);
    if (asked.closed?.requestKey === requestKey) {
      // The reply was lost, and the candidate may have said more since.
      if (answer && !practice.report) asked.closed.answer = answer;
      return asked.closed.step;
    }
    // A session can end while an answer is on its way, for example through endAll. Such a late
    // answer is still taken, unless the client ended the session itself or a report was ordered; a
    // late skip is refused. goesOn tells the interviewer which case it is.
    const goesOn = row.status === 'IN_PROGRESS';
    if (!goesOn && (practice.isEndedByClient || practice.report || !answer)) {
      throw new Refusal(409, '本场练习已结束', { errorCode: 'PRACTICE_SESSION_ENDED' });
    }
    // Reached only with a different key, so a closed turn can't be answered a second time by a new
    // request.
    if (asked.closed) throw new Refusal(409, 'this turn was closed under another key');
    return practice.interviewer.close(asked, requestKey, answer, { goesOn });
  }

  const endpoints: Endpoints = {
    'GET /practice/capabilities': (call): PracticeCapabilities => {
      sessions.callerOf(call);
      return { enabled: true, ttsEnabled: true, limits: { questionCounts: QUESTION_COUNTS } };
    },

    'POST /practice/sessions': create,

    'GET /practice/sessions/{id}': (call) => {
      const { practice, row } = find(call);
      return book.session(practice, row);
    },

    'DELETE /practice/sessions/{id}': (call) => {
      world.interviews.delete(find(call).row.id);
      return null;
    },

    'POST /practice/sessions/{id}/turns/{turn}/answer': (call) => {
      const answer = read(Answer, call.body);
      return closeTurn(call, answer.requestKey, answer);
    },

    'POST /practice/sessions/{id}/turns/{turn}/skip': (call) =>
      closeTurn(call, read(Skip, call.body).requestKey),

    // Each question was read once, at one pace, so the rate is only checked.
    'GET /practice/sessions/{id}/turns/{turn}/speech': (call) => {
      // The file name comes from the question that was asked, not from the request.
      const { name } = turnOf(call).asked;
      read(Rate, call.query.get('rate'));
      return raw('audio/ogg', readFileSync(join(CAPTURE_FOLDER, `../server/speech/${name}.ogg`)));
    },

    'PUT /practice/sessions/{id}/end': (call): InterviewRecord => {
      const { practice, row } = find(call);
      const { nativeDurationSeconds } = read(End, call.body);
      refuseIfTakenOver(world, row);
      // Set only after the body has been read and a takeover ruled out. If either refuses, the
      // flag stays unset, and closeTurn may still accept a late answer.
      practice.isEndedByClient = true;
      return endInterview(world, row, nativeDurationSeconds);
    },

    'GET /practice/sessions/{id}/report': (call) => {
      const { practice, row } = find(call);
      return book.report(practice, row);
    },

    'POST /practice/sessions/{id}/report': (call): PracticeReportOrder => {
      const { practice, row } = find(call);
      if (row.status === 'IN_PROGRESS') throw new Refusal(409, '练习还没结束');
      if (!practice.report) {
        // Set at once and not by the timer, so a second order within the 1500 ms starts no second
        // one. From here on closeTurn also leaves the answers as they are.
        practice.report = 'being written';
        clock.setTimeout(() => book.writeReport(practice), REPORT_TAKES_MS);
      }
      // Read after the order is placed, so the reply already takes it into account.
      const { status, report, turns } = book.report(practice, row);
      return { status, report, turns };
    },
  };
  return { endpoints } satisfies Area;
}
