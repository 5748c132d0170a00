/*
 * Opens the areas on one world and joins what they offer: a table of API endpoints, a table of
 * those outside the API, and the steering verbs by area name. An area is a function that takes the
 * world and returns its endpoints, with `outside` and `steer` where it has them.
 */
import { account } from './areas/account';
import { answers } from './areas/answers';
import { career } from './areas/career';
import { exports } from './areas/exports';
import { feedback } from './areas/feedback';
import { history } from './areas/history';
import { interviews } from './areas/interviews';
import { jobs } from './areas/jobs';
import { knowledge } from './areas/knowledge';
import { knowledgeAnswers } from './areas/knowledge-answers';
import { liveInterviews } from './areas/live-interviews';
import { practice } from './areas/practice';
import { providers } from './areas/providers';
import { recognition } from './areas/recognition';
import { resumes } from './areas/resumes';
import { schedule } from './areas/schedule';
import { screenshots } from './areas/screenshots';
import { signIn } from './areas/sign-in';
import { statistics } from './areas/statistics';
import { system } from './areas/system';
import { updates } from './areas/updates';
import type { Area, Endpoints, Route } from './routes';
import type { World } from './world';

/**
 * An entry here is all that an area needs to be served; its key is also the name under which tests
 * find its verbs.
 */
const AREAS = {
  signIn,
  providers,
  account,
  career,
  system,
  interviews,
  liveInterviews,
  answers,
  recognition,
  screenshots,
  knowledge,
  knowledgeAnswers,
  resumes,
  jobs,
  schedule,
  history,
  exports,
  practice,
  feedback,
  statistics,
  updates,
};

type Areas = typeof AREAS;

/** The verbs of each area that has any. */
export type AreaSteering = {
  /**
   * Reads the verbs from what the area's function returns. An area therefore checks its result
   * with `satisfies Area`, as the account does: a declared return type of `Area` would hide the
   * exact verbs.
   */
  readonly [Name in keyof Areas]: ReturnType<Areas[Name]> extends { steer: infer Verbs }
    ? Verbs
    : undefined;
};

export interface OpenAreas {
  readonly endpoints: Endpoints;
  readonly outside: Endpoints;
  readonly steering: AreaSteering;
}

export function openAreas(world: World): OpenAreas {
  const areas = Object.entries(AREAS).map(([name, open]): [string, Area] => [name, open(world)]);
  return {
    endpoints: join(areas.map(([, area]) => area.endpoints)),
    outside: join(areas.map(([, area]) => area.outside ?? {})),
    steering: Object.fromEntries(areas.map(([name, area]) => [name, area.steer])) as AreaSteering,
  };
}

/**
 * Two areas with the same route would hide one another, so this throws as soon as the areas are
 * opened. Only identical route strings count as the same.
 */
function join(tables: readonly Endpoints[]): Endpoints {
  const all: Endpoints = {};
  for (const [route, endpoint] of tables.flatMap((table) => Object.entries(table))) {
    if (route in all) throw new Error(`Two areas answer ${route}`);
    all[route as Route] = endpoint;
  }
  return all;
}
