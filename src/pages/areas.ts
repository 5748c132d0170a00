import { hosts as accountHosts } from './account/hosts';
import { routes as accountRoutes } from './account/routes';
import { hosts as feedbackHosts } from './feedback/hosts';
import { routes as feedbackRoutes } from './feedback/routes';
import { routes as floatingRoutes } from './floating/routes';
import type { AreaRoute, Host } from './frame/routes/areas';
import { hosts as guidesHosts } from './guides/hosts';
import { routes as guidesRoutes } from './guides/routes';
import { hosts as historyHosts } from './history/hosts';
import { routes as historyRoutes } from './history/routes';
import { routes as homeRoutes } from './home/routes';
import { hosts as jobsHosts } from './jobs/hosts';
import { routes as jobsRoutes } from './jobs/routes';
import { hosts as knowledgeHosts } from './knowledge/hosts';
import { routes as knowledgeRoutes } from './knowledge/routes';
import { hosts as launchHosts } from './launch/hosts';
import { routes as launchRoutes } from './launch/routes';
import { routes as practiceRoutes } from './practice/routes';
import { routes as resumesRoutes } from './resumes/routes';
import { hosts as scheduleHosts } from './schedule/hosts';
import { routes as scheduleRoutes } from './schedule/routes';
import { routes as screenshotRoutes } from './screenshot/routes';
import { hosts as settingsHosts } from './settings/hosts';
import { routes as settingsRoutes } from './settings/routes';
import { hosts as updatesHosts } from './updates/hosts';
import { routes as updatesRoutes } from './updates/routes';

/** Every address of the application. The core opens its windows at these, too. */
export const ROUTES: readonly AreaRoute[] = [
  ...accountRoutes,
  ...feedbackRoutes,
  ...floatingRoutes,
  ...guidesRoutes,
  ...historyRoutes,
  ...homeRoutes,
  ...jobsRoutes,
  ...knowledgeRoutes,
  ...launchRoutes,
  ...practiceRoutes,
  ...resumesRoutes,
  ...scheduleRoutes,
  ...screenshotRoutes,
  ...settingsRoutes,
  ...updatesRoutes,
];

/** Hosts that share a place stand there in this order. */
export const HOSTS: readonly Host[] = [
  ...accountHosts,
  ...guidesHosts,
  ...historyHosts,
  ...jobsHosts,
  ...knowledgeHosts,
  ...scheduleHosts,
  ...settingsHosts,
  ...updatesHosts,
  ...launchHosts,
  ...feedbackHosts,
];
