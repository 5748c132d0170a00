import { PROTOCOL_SCHEME } from '#shared/attribution/link-attribution';
import { APP_ID } from '#shared/deployment-settings';
import type { Certificate } from './readiness';

export const RELEASE_FOLDER = 'build/release';

/** The packager fills these in. */
const macro = (name: string): string => `\${${name}}`;
const fileName = (middle: string): string =>
  `Quorvel-${macro('version')}-${middle}.${macro('ext')}`;

export interface Release {
  readonly shellVersion: string;
  readonly updateFeedUrl: string;
  /** Whether `native/build/Release` holds a native audio module to ship. */
  readonly hasNativeModule: boolean;
  readonly certificate: Certificate | undefined;
}

/**
 * What `electron-builder` makes of `build/app`. It signs and notarises when its own variables are
 * set: CSC_LINK and CSC_KEY_PASSWORD, or CSC_NAME for a certificate of the keychain, or of a token
 * on Windows; and APPLE_ID, APPLE_APP_SPECIFIC_PASSWORD, APPLE_TEAM_ID.
 */
export function installerConfiguration(release: Release) {
  const { shellVersion, updateFeedUrl, hasNativeModule, certificate } = release;
  const entitlements = 'scripts/installers/entitlements.plist';
  return {
    appId: APP_ID,
    productName: 'Quorvel',
    electronVersion: shellVersion,
    directories: { app: 'build/app', output: RELEASE_FOLDER },
    icon: 'resources/icon.png',
    // The packaged form needs no packages, so there are none to collect or to rebuild.
    files: ['package.json', 'dist/**', '!node_modules'],
    npmRebuild: false,
    // Otherwise any program could start this one with code of its own, which would then have the
    // rights to the microphone, the screen and the keychain.
    electronFuses: {
      runAsNode: false,
      enableNodeOptionsEnvironmentVariable: false,
      enableNodeCliInspectArguments: false,
    },
    // The models' runtime opens its files by their address, which nothing in the archive has.
    extraResources: [
      { from: 'build/app/resources', to: '.' },
      ...(hasNativeModule
        ? [{ from: 'native/build/Release', to: 'native/build/Release', filter: '*.node' }]
        : []),
    ],
    protocols: [{ name: 'Quorvel', schemes: [PROTOCOL_SCHEME] }],
    // Tells the installed update client where to ask. Nothing is uploaded.
    publish: { provider: 'generic', url: updateFeedUrl },
    // Otherwise a beta would ask for a feed of its own, which nobody writes.
    detectUpdateChannel: false,
    // A certificate that has expired, or is of the wrong kind, would only be a warning.
    forceCodeSigning: certificate !== undefined,
    mac: {
      category: 'public.app-category.productivity',
      // People install from the image; the update client needs the archive.
      target: ['dmg', 'zip'].map((target) => ({ target, arch: ['arm64', 'x64'] })),
      artifactName: fileName(`mac-${macro('arch')}`),
      // Apple silicon calls a downloaded copy damaged when nothing in it is signed. A signature in
      // nobody's name is enough, but under the hardened runtime it wouldn't load the shell's libraries.
      ...(certificate
        ? { hardenedRuntime: true }
        : { identity: '-', hardenedRuntime: false, notarize: false }),
      entitlements,
      entitlementsInherit: entitlements,
      extendInfo: {
        NSMicrophoneUsageDescription: 'Quorvel 需要使用麦克风，才能记下你在面试和练习里说的话。',
        NSScreenCaptureUsageDescription: 'Quorvel 需要读取屏幕，才能识别你截取的题目。',
        // Without it macOS 14.2 and later deliver silence, and say nothing.
        NSAudioCaptureUsageDescription: 'Quorvel 需要录制系统声音，才能听到面试官的提问。',
      },
    },
    win: {
      target: ['nsis', 'zip'].map((target) => ({ target, arch: ['x64'] })),
      artifactName: fileName('win'),
      ...(certificate?.name && {
        signtoolOptions: { certificateSubjectName: certificate.name },
      }),
    },
    nsis: {
      artifactName: fileName('setup'),
      include: 'scripts/installers/result-marker.nsh',
      oneClick: false,
      allowToChangeInstallationDirectory: true,
      installerLanguages: ['zh_CN', 'en_US'],
    },
  };
}
