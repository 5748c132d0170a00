/*
 * Works out what home shows from what has been loaded so far. The hero comes first, because a
 * scheduled round bears on the checklist; the suggestion needs both of them, and the leading card
 * is chosen last from all three. Nothing is kept between calls, so each call has to be given the
 * full facts, the time included.
 */
import { checklistResume, homeChecklist, showHomeChecklist } from '#shared/home/checklist';
import { type HomeHero, homeHero, homeHeroSuggestion } from '#shared/home/hero';
import type { RecentSessions } from '#shared/home/recent';
import type { HomeSuggestion } from '#shared/home/suggestion';
import type { LastInterviewConfig } from '#shared/launch/last-config';
import {
  anyResumeParsing,
  isParsedResume,
  isTailoredResume,
  type Resume,
} from '#shared/resumes/resume';
import type { JobSchedule } from '#shared/schedule/round';
import type { TextKey } from '#shared/text/i18n';

export type Load = 'loading' | 'ok' | 'failed';

interface HomeFacts {
  recentLoad: Load;
  /** The newest interviews and practices. */
  recent: RecentSessions;
  resumesLoad: Load;
  resumes: readonly Resume[];
  /** How many of them are no practices. Not known until the server has said it. */
  liveCount: number | undefined;
  lastConfig: LastInterviewConfig | null;
  scheduleVisible: boolean;
  schedules: readonly JobSchedule[] | undefined;
  audioOk: boolean;
  windowGuideSeen: boolean;
  nowMs: number;
}

/** The one card that is gold: the first of the page, or the suggestion under it. */
type Lead = 'main' | 'suggestion';

const HEADINGS = {
  resume: 'home.checklist.headingResume',
  practice: 'home.checklist.headingPractice',
} as const;

export type HomeModel = ReturnType<typeof homeModel>;

export function homeModel(facts: HomeFacts) {
  const { recent, lastConfig, liveCount } = facts;
  // The total counts practices too: 3 in all with 2 live ones means that there was a practice.
  // While the live count is unknown, the answer is no.
  const practiced = liveCount !== undefined && recent.total > liveCount;
  const hasLastConfig = lastConfig !== null;
  const hero = homeHero({ ...facts, hasLastConfig });
  // Tailored copies do not count as a résumé of one's own, so somebody who has nothing else is
  // still asked to upload one.
  const ownResumes = facts.resumes.filter((resume) => !isTailoredResume(resume));
  const resume = checklistResume(ownResumes);
  const listsArrived = facts.recentLoad === 'ok' && facts.resumesLoad === 'ok';

  const steps = homeChecklist({ ...facts, resume, practiced });
  // An unknown live count is passed as 0, but ready is false in that case, so the two must stay
  // together.
  const showsChecklist = showHomeChecklist({
    ready: listsArrived && liveCount !== undefined,
    liveInterviewCount: liveCount ?? 0,
    hasSchedule: hero.kind === 'schedule',
    checklist: steps,
  });
  // A résumé that has been read gives its name before one that is still being read, wherever they
  // stand in the list.
  const named =
    ownResumes.find(isParsedResume) ?? ownResumes.find((one) => anyResumeParsing([one]));
  const checklist = showsChecklist
    ? { ...steps, isParsing: resume === 'parsing', fileName: named?.fileName }
    : undefined;

  const [latest] = recent.sessions;
  // The suggestion gets a first practice without its score. The latest session that is returned
  // below keeps it.
  const judged = latest && {
    ...latest,
    score: latest.isFirstPractice ? null : (latest.score ?? null),
  };
  const suggestion = listsArrived
    ? homeHeroSuggestion(
        hero.kind,
        { hasLastConfig, resumeCount: ownResumes.length, latest: judged ?? null },
        checklist && { resume, practiced },
      )
    : null;

  const heading: TextKey = checklist?.active ? HEADINGS[checklist.active] : 'home.heading';
  const lead = leadOf(hero, checklist, suggestion);
  return { ...facts, ownResumes, hero, checklist, latest, suggestion, heading, lead };
}

/**
 * Keeps the page to one gold card. A coming round or a missing suggestion leaves the lead with the
 * main card, and so does a checklist with an active step. Once no step is active, the suggestion
 * leads. Without a checklist it leads only when it is about a review or an upload.
 */
function leadOf(
  hero: HomeHero,
  checklist: { active: string | null } | undefined,
  suggestion: HomeSuggestion | null,
): Lead {
  if (!suggestion || hero.kind === 'schedule') return 'main';
  if (checklist) return checklist.active ? 'main' : 'suggestion';
  return suggestion.kind === 'review' || suggestion.kind === 'upload-resume'
    ? 'suggestion'
    : 'main';
}
