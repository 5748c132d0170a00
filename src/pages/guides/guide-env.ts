import { createContext, useContext } from 'react';
import type { GuideCopyContext } from '#shared/guides/copy';
import type { GuideContext, GuideFacts } from '#shared/guides/engine';
import type { GuideEventBuffer } from '#shared/guides/events';
import { type GuideRecord, setRecordExtra } from '#shared/guides/record';
import {
  GUIDE_IDS,
  type GuideId,
  type GuidePlatform,
  type GuideSurface,
} from '#shared/guides/registry';
import type { GuideSettings } from '#shared/guides/store';
import type { GuideStorage } from '#shared/guides/stored-fields';
import { useLatest } from '../frame/hooks/use-latest';

/** What the guides of one window share. It is made anew whenever a record may have changed. */
export interface GuideEnv {
  userId: string | null;
  surface: GuideSurface;
  platform: GuidePlatform;
  isMac: boolean;
  appVersion: string;
  /** Names this load of the page. */
  bootId: string;
  /** Names this run of the application, which outlasts a reload; null until the core tells it. */
  launchId: string | null;
  settings: GuideSettings;
  copy: GuideCopyContext;
  storage: GuideStorage;
  revision: number;
  events: GuideEventBuffer;
  setPausedAll(pausedAll: boolean): void;
  readRecord(guideId: GuideId): GuideRecord;
  writeRecord(guideId: GuideId, record: GuideRecord): void;
  /** For whoever has changed the storage by other means. */
  bump(): void;
}

export const GuideEnvContext = createContext<GuideEnv | null>(null);

function useOptionalGuideEnv(): GuideEnv | null {
  return useContext(GuideEnvContext);
}

export function useGuideEnv(): GuideEnv {
  const env = useOptionalGuideEnv();
  if (!env) throw new Error('useGuideEnv must be used inside <GuideProvider>');
  return env;
}

export function guideContext(env: GuideEnv, occasionKey: string, facts: GuideFacts): GuideContext {
  const { userId, settings, platform, appVersion } = env;
  return { userId, pausedAll: settings.pausedAll, occasionKey, platform, appVersion, facts };
}

export function isAudioOk(env: GuideEnv): boolean {
  return env.readRecord(GUIDE_IDS.setup).extra.audioOk === true;
}

/** Gives the way to tick off the sound test of the first steps. */
export function useAudioOkMark(): () => void {
  const latest = useLatest(useOptionalGuideEnv());
  return () => {
    const env = latest();
    if (!env?.userId || isAudioOk(env)) return;
    const record = env.readRecord(GUIDE_IDS.setup);
    env.writeRecord(GUIDE_IDS.setup, setRecordExtra(record, 'audioOk', true));
  };
}
