import enAudio from './en/audio.json';
import enAuth from './en/auth.json';
import enCommon from './en/common.json';
import enExperienceCards from './en/experienceCards.json';
import enFeedback from './en/feedback.json';
import enFloating from './en/floating.json';
import enGuide from './en/guide.json';
import enHistory from './en/history.json';
import enHome from './en/home.json';
import enInterview from './en/interview.json';
import enJobs from './en/jobs.json';
import enKnowledge from './en/knowledge.json';
import enLayout from './en/layout.json';
import enOnboarding from './en/onboarding.json';
import enPractice from './en/practice.json';
import enPrivacy from './en/privacy.json';
import enReminder from './en/reminder.json';
import enResume from './en/resume.json';
import enSchedule from './en/schedule.json';
import enSettings from './en/settings.json';
import enSystem from './en/system.json';
import enUpdate from './en/update.json';
import audio from './zh-CN/audio.json';
import auth from './zh-CN/auth.json';
import common from './zh-CN/common.json';
import experienceCards from './zh-CN/experienceCards.json';
import feedback from './zh-CN/feedback.json';
import floating from './zh-CN/floating.json';
import guide from './zh-CN/guide.json';
import history from './zh-CN/history.json';
import home from './zh-CN/home.json';
import interview from './zh-CN/interview.json';
import jobs from './zh-CN/jobs.json';
import knowledge from './zh-CN/knowledge.json';
import layout from './zh-CN/layout.json';
import onboarding from './zh-CN/onboarding.json';
import practice from './zh-CN/practice.json';
import privacy from './zh-CN/privacy.json';
import reminder from './zh-CN/reminder.json';
import resume from './zh-CN/resume.json';
import schedule from './zh-CN/schedule.json';
import settings from './zh-CN/settings.json';
import system from './zh-CN/system.json';
import update from './zh-CN/update.json';

const chinese = {
  audio,
  auth,
  common,
  experienceCards,
  feedback,
  floating,
  guide,
  history,
  home,
  interview,
  jobs,
  knowledge,
  layout,
  onboarding,
  practice,
  privacy,
  reminder,
  resume,
  schedule,
  settings,
  system,
  update,
};

/** A group or text missing in English, where an empty text shows the Chinese one, stops the build. */
const english: typeof chinese = {
  audio: enAudio,
  auth: enAuth,
  common: enCommon,
  experienceCards: enExperienceCards,
  feedback: enFeedback,
  floating: enFloating,
  guide: enGuide,
  history: enHistory,
  home: enHome,
  interview: enInterview,
  jobs: enJobs,
  knowledge: enKnowledge,
  layout: enLayout,
  onboarding: enOnboarding,
  practice: enPractice,
  privacy: enPrivacy,
  reminder: enReminder,
  resume: enResume,
  schedule: enSchedule,
  settings: enSettings,
  system: enSystem,
  update: enUpdate,
};

export const CATALOGS: Record<'zh-CN' | 'en', typeof chinese> = { 'zh-CN': chinese, en: english };

type KeysBelow<Tree, Path extends string> = {
  [Name in keyof Tree & string]: Tree[Name] extends string
    ? `${Path}${Name}`
    : KeysBelow<Tree[Name], `${Path}${Name}.`>;
}[keyof Tree & string];

/** The full key of every text. Naming a group, or a text that doesn't exist, stops the build. */
export type TextKey = KeysBelow<typeof chinese, ''>;
