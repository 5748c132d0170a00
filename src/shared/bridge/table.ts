import { ambient } from '#shared/bridge/families/ambient';
import { app } from '#shared/bridge/families/app';
import { audio } from '#shared/bridge/families/audio';
import { exports } from '#shared/bridge/families/exports';
import { floating } from '#shared/bridge/families/floating';
import { interview } from '#shared/bridge/families/interview';
import { jobs } from '#shared/bridge/families/jobs';
import { knowledge } from '#shared/bridge/families/knowledge';
import { knowledgeScreenshot } from '#shared/bridge/families/knowledge-screenshot';
import { launch } from '#shared/bridge/families/launch';
import { permissions } from '#shared/bridge/families/permissions';
import { practice } from '#shared/bridge/families/practice';
import { prefs } from '#shared/bridge/families/prefs';
import { questions } from '#shared/bridge/families/questions';
import { recognition } from '#shared/bridge/families/recognition';
import { schedule } from '#shared/bridge/families/schedule';
import { screenshot } from '#shared/bridge/families/screenshot';
import { secrets } from '#shared/bridge/families/secrets';
import { statistics } from '#shared/bridge/families/statistics';
import { updates } from '#shared/bridge/families/updates';

/**
 * Everything that passes between pages and the core, named once as `family:action`.
 *
 * The allowlists of the bridge, the types on both sides and the gate in front of each handler
 * follow from these three lists. The bridge script is made of them and runs before every page, so
 * a family imports only types.
 */

/** What a page asks and the core answers. */
export const REQUESTS = {
  ...ambient.requests,
  ...app.requests,
  ...audio.requests,
  ...exports.requests,
  ...floating.requests,
  ...interview.requests,
  ...jobs.requests,
  ...knowledge.requests,
  ...knowledgeScreenshot.requests,
  ...launch.requests,
  ...permissions.requests,
  ...practice.requests,
  ...prefs.requests,
  ...questions.requests,
  ...recognition.requests,
  ...schedule.requests,
  ...screenshot.requests,
  ...secrets.requests,
  ...statistics.requests,
  ...updates.requests,
};

/** What a page says without waiting for an answer. */
export const MESSAGES = {
  ...ambient.messages,
  ...app.messages,
  ...audio.messages,
  ...exports.messages,
  ...floating.messages,
  ...interview.messages,
  ...jobs.messages,
  ...knowledge.messages,
  ...knowledgeScreenshot.messages,
  ...launch.messages,
  ...permissions.messages,
  ...practice.messages,
  ...prefs.messages,
  ...questions.messages,
  ...recognition.messages,
  ...schedule.messages,
  ...screenshot.messages,
  ...secrets.messages,
  ...statistics.messages,
  ...updates.messages,
};

/** What the core tells pages. */
export const EVENTS = {
  ...ambient.events,
  ...app.events,
  ...audio.events,
  ...exports.events,
  ...floating.events,
  ...interview.events,
  ...jobs.events,
  ...knowledge.events,
  ...knowledgeScreenshot.events,
  ...launch.events,
  ...permissions.events,
  ...practice.events,
  ...prefs.events,
  ...questions.events,
  ...recognition.events,
  ...schedule.events,
  ...screenshot.events,
  ...secrets.events,
  ...statistics.events,
  ...updates.events,
};
