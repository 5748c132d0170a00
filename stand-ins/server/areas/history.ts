/*
 * Serves past interviews with their questions, deletes them, marks questions, and has the model
 * review them. Interviews and rounds live in the world; the reviews in progress and the picture
 * links are kept here, per call of history. Token-bound endpoints find the interview through
 * asked, which also checks its owner. Reading an interview hands out picture links that the
 * outside endpoint later redeems. Tests can hold a review open or add older interviews through
 * steer.
 */
import { randomUUID } from 'node:crypto';
import type { InterviewRecord, QaRecord } from '#shared/api/interview';
import { sleep } from '#shared/time/clock';
import { DAY_MS } from '#shared/time/local-time';
import { text } from '../body';
import { wireTime } from '../clock';
import { raw } from '../replies';
import { type Area, type Call, type Endpoints, Refusal } from '../routes';
import { SEED_ACCOUNT } from '../seed';
import type { World } from '../world';
import { roundsOf, type StoredRound } from './answers-rounds';
import { reviewOf } from './history-model';
import { interviewOf } from './interviews';

/** What the model takes for a review. */
const REVIEW_MS = 1200;
const THUMBNAIL_LINK_MS = 15 * 60_000;

/** Past interviews and their reviews. */
export function history(world: World) {
  const { clock, sessions } = world;
  const underReview = new Set<string>();
  const links = new Map<string, { round: StoredRound; expiresAtMs: number }>();
  // A variable, so that holdReviews can swap the wait; it is looked up anew for each review.
  let thinking = (): Promise<void> => sleep(clock, REVIEW_MS);

  // The id comes from the path unless given, as for a review, which names its interview in the
  // body.
  const asked = (call: Call, id = call.params.id ?? '') =>
    interviewOf(world, sessions.callerOf(call), id);

  /** A picture is fetched without a token, so its address is the secret, and a short-lived one. */
  async function withThumbnail(round: StoredRound): Promise<QaRecord> {
    if (!round.screenshot) return qaRecordOf(round);
    const link = randomUUID();
    // Each read of an interview makes new links, and a link keeps the round itself, not a copy of
    // the picture.
    links.set(link, { round, expiresAtMs: clock.now() + THUMBNAIL_LINK_MS });
    const screenshotThumbnailUrl = `${await world.secureOrigin()}/thumbnails/${link}`;
    return { ...qaRecordOf(round), screenshotThumbnailUrl };
  }

  const endpoints: Endpoints = {
    'GET /interviews/{id}': async (call): Promise<InterviewRecord> => {
      const interview = asked(call);
      const qaRecords = await Promise.all(roundsOf(world, interview.id).map(withThumbnail));
      // The null comes first, so a stored report replaces it and an interview without one still
      // has the field.
      return { report: null, ...interview, qaRecords };
    },

    'DELETE /interviews/{id}': (call) => {
      const { id, mode } = asked(call);
      if (mode === 'PRACTICE') throw new Refusal(400, 'a practice is deleted as a session');
      world.interviews.delete(id);
      // indexOf compares by identity, so roundsOf has to hand out the stored objects themselves; a
      // copy would give -1, and splice would then remove the last round in the world.
      for (const round of roundsOf(world, id)) world.qas.splice(world.qas.indexOf(round), 1);
      return null;
    },

    'PUT /interviews/{id}/qa/{qa}/mark': (call) => {
      const round = roundsOf(world, asked(call).id).find(({ id }) => id === call.params.qa);
      if (!round) throw new Refusal(404, '问题不存在');
      // A toggle, not a setter: an unset mark becomes true, and a repeated request undoes the
      // first.
      round.isMarked = !round.isMarked;
      return { id: round.id, isMarked: round.isMarked };
    },

    'POST /ai/evaluate': async (call) => {
      const { id } = asked(call, text(call.body, 'interviewId'));
      const rounds = roundsOf(world, id);
      if (rounds.length === 0) throw new Refusal(400, '这场面试没有问答记录');
      // Nothing is awaited between this check and the add below, so two requests can't both pass.
      if (underReview.has(id)) {
        throw new Refusal(409, '复盘正在生成', { errorCode: 'EVALUATION_IN_PROGRESS' });
      }
      underReview.add(id);
      await thinking();
      underReview.delete(id);
      // It may have ended meanwhile, or have been deleted.
      const report = reviewOf(rounds);
      // Looks the interview up again instead of reusing the one from before the wait: an end in
      // between is kept, and a deleted interview is refused here, before set could bring it back.
      world.interviews.set(id, { ...asked(call, id), report });
      return report;
    },
  };

  const outside: Endpoints = {
    'GET /thumbnails/{link}': (call) => {
      const link = links.get(call.params.link ?? '');
      // An unknown link, an expired one and a round without a picture all come out falsy and get
      // the same refusal. At the exact moment of expiry the link no longer works.
      const thumbnail = link && clock.now() < link.expiresAtMs && link.round.screenshot?.thumbnail;
      if (!thumbnail) throw new Refusal(403, 'the link has expired');
      return raw(thumbnail.type, thumbnail.bytes);
    },
  };

  const steer = {
    /** The model thinks until the returned function is called. */
    holdReviews(): () => void {
      let finish = (): void => {};
      // The promise runs its callback at once, so finish is already the real resolver when it is
      // returned.
      const held = new Promise<void>((resolve) => {
        finish = resolve;
      });
      // Stays in place after the release: later reviews then wait on a settled promise and skip
      // REVIEW_MS.
      thinking = () => held;
      return finish;
    },

    /** Gives the seeded person more interviews, each a day before the last; gives their ids. */
    addOlder(count: number, differences: Partial<InterviewRecord> = {}): string[] {
      return Array.from({ length: count }, () => {
        const id = randomUUID();
        // The map grows with every pass, which moves the date back: with 3 interviews stored, the
        // new ones start 13, 14, 15 days ago.
        const startedMs = clock.now() - (10 + world.interviews.size) * DAY_MS;
        world.interviews.set(id, {
          id,
          userId: SEED_ACCOUNT.profile.id,
          mode: 'LIVE',
          status: 'COMPLETED',
          startedAt: wireTime(startedMs),
          endedAt: wireTime(startedMs + 90_000),
          durationSeconds: 90,
          company: '临川软件',
          position: '前端工程师',
          round: '一面',
          ...differences,
        });
        return id;
      });
    },
  };
  return { endpoints, outside, steer } satisfies Area;
}

/**
 * Fills absent optional fields with null or false. The picture address is null here, and
 * withThumbnail writes over it.
 */
export function qaRecordOf(round: StoredRound): QaRecord {
  const { id, questionText, aiAnswer, sourceType, createdAt } = round;
  return {
    id,
    questionText,
    aiAnswer,
    sourceType,
    questionType: round.screenshot?.questionType ?? null,
    isMarked: round.isMarked ?? false,
    createdAt,
    screenshotThumbnailUrl: null,
    currentAnswerRevisionId: round.answerRevisionId ?? null,
  };
}
