import { parseJobsEntryDeepLink } from '#shared/attribution/link-attribution';
import {
  type AttributionEnv,
  attributionEnabled,
  deepLinkFromArgv,
  isValidAttributionDeepLink,
} from './pending-attribution';

/** What a link does that reaches the running application. */
export type LinkEffect =
  | { readonly kind: 'nothing' }
  | { readonly kind: 'open jobs' }
  /** Notes where the user comes from, and brings the main window forward. */
  | { readonly kind: 'note source'; readonly link: string }
  | { readonly kind: 'show' };

/** macOS hands over each link by itself. */
export function effectOfOpenedUrl(env: AttributionEnv, link: string): LinkEffect {
  // From a mounted disk image the application is only being looked at, not yet installed.
  const isInstalled = !env.execPath.startsWith('/Volumes/');
  if (!attributionEnabled(env) || !isInstalled) return { kind: 'nothing' };
  if (parseJobsEntryDeepLink(link)) return { kind: 'open jobs' };
  return isValidAttributionDeepLink(link) ? { kind: 'note source', link } : { kind: 'nothing' };
}

/** Elsewhere a link starts the application once more, which hands over its arguments and ends. */
export function effectOfSecondLaunch(env: AttributionEnv, argv: readonly string[]): LinkEffect {
  const link = deepLinkFromArgv(argv);
  if (link === undefined) return { kind: 'show' };
  if (parseJobsEntryDeepLink(link)) {
    return { kind: attributionEnabled(env) ? 'open jobs' : 'nothing' };
  }
  return isValidAttributionDeepLink(link) ? { kind: 'note source', link } : { kind: 'nothing' };
}
