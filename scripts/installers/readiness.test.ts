/*
 * Checks how the signing variables of the environment shape a release. The first table follows
 * them through certificateFrom into the packager's configuration, the second through releaseNeeds
 * into the list of what is still to do. Platform and environment are passed in, so both systems
 * are tested on any machine.
 */
import { expect, test } from 'vitest';
import { installerConfiguration } from './configuration';
import { certificateFrom, releaseNeeds } from './readiness';

const FILE = { CSC_LINK: 'company.p12' };
const NAME = { CSC_NAME: 'Company Ltd' };

// A certificate file wins over a name: signing is still forced, but no name is passed on.
// WIN_CSC_LINK counts on win32 alone.
test.each([
  ['win32', {}, false, undefined],
  ['win32', NAME, true, 'Company Ltd'],
  ['win32', { ...NAME, ...FILE }, true, undefined],
  ['win32', { ...NAME, WIN_CSC_LINK: 'company.pfx' }, true, undefined],
  ['darwin', NAME, true, 'Company Ltd'],
  ['darwin', { WIN_CSC_LINK: 'company.pfx' }, false, undefined],
])('on %s, %j has to sign: %s, by the name %s', (platform, env, hasToSign, name) => {
  const { forceCodeSigning, win } = installerConfiguration({
    shellVersion: '1.0.0',
    updateFeedUrl: 'https://feed.quorvel.test',
    hasNativeModule: false,
    certificate: certificateFrom(env, platform),
  });
  expect(forceCodeSigning).toBe(hasToSign);
  expect(win.signtoolOptions?.certificateSubjectName).toBe(name);
});

const SETTINGS = { APP_ID: 'com.company.app', WEBSITE: 'https://company.com' };

// The patterns stand in the order in which the needs are pushed. "company.example" counts as a
// placeholder because one of its parts between dots is "example".
test.each([
  ['darwin', {}, {}, [/^a certificate/, /^notarisation/]],
  ['darwin', FILE, {}, [/^notarisation/]],
  ['darwin', { ...FILE, APPLE_ID: 'me' }, {}, []],
  ['darwin', { ...NAME, APPLE_API_KEY: 'key' }, {}, []],
  ['win32', {}, {}, [/^a certificate/]],
  ['win32', NAME, {}, []],
  ['win32', NAME, { releaseNotes: '' }, [/new in 4\.9\.0/]],
  [
    'win32',
    NAME,
    { settings: { ...SETTINGS, WEBSITE: 'https://company.example' } },
    [/^your own WEBSITE in/],
  ],
])('a release for %s with %j and %j says what it needs', (platform, env, other, needs) => {
  const release = { platform, env, version: '4.9.0', releaseNotes: '- x', settings: SETTINGS };
  // Comparing whole lists also catches a need too many.
  expect(releaseNeeds({ ...release, ...other })).toEqual(
    needs.map((text) => expect.stringMatching(text)),
  );
});
