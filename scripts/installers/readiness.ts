type Environment = Readonly<Record<string, string | undefined>>;

export interface Certificate {
  /** Windows finds it by its name where it lies on a token. */
  readonly name?: string;
}

/** The certificate that the packager's own variables give it on this system. */
export function certificateFrom(env: Environment, platform: string): Certificate | undefined {
  // The packager would look for a name in the store of Windows, though there is a file.
  if (env.CSC_LINK || (platform === 'win32' && env.WIN_CSC_LINK)) return {};
  return env.CSC_NAME ? { name: env.CSC_NAME } : undefined;
}

interface MadeRelease {
  readonly platform: string;
  readonly env: Environment;
  readonly version: string;
  readonly releaseNotes: string;
  /** Settings that every deployment has to choose, by their names. */
  readonly settings: Readonly<Record<string, string>>;
}

/** What is still to be done before customers get the release, although it could be made. */
export function releaseNeeds(release: MadeRelease): string[] {
  const { platform, env, version, releaseNotes, settings } = release;
  const needs: string[] = [];
  const isMac = platform === 'darwin';
  if (!certificateFrom(env, platform)) {
    const otherwise = isMac
      ? 'the application can’t update itself'
      : 'Windows warns of the download';
    needs.push(`a certificate, by CSC_LINK or CSC_NAME: without one, ${otherwise}`);
  }
  // The packager takes any of these ways, and fails where one of them is incomplete or refused.
  if (isMac && !(env.APPLE_ID || env.APPLE_API_KEY || env.APPLE_KEYCHAIN_PROFILE)) {
    needs.push(
      'notarisation, by APPLE_ID, APPLE_APP_SPECIFIC_PASSWORD and APPLE_TEAM_ID: without it, macOS refuses the download',
    );
  }
  const placeholders = Object.entries(settings)
    .filter(([, value]) => value.split(/[./]/).includes('example'))
    .map(([name]) => name);
  if (placeholders.length > 0) {
    needs.push(`your own ${placeholders.join(', ')} in src/shared/deployment-settings.ts`);
  }
  if (!releaseNotes) needs.push(`what is new in ${version}, in resources/release-notes.md`);
  return needs;
}
