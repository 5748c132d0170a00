import type { TextKey } from '#shared/text/i18n';

/** What somebody is looking for. It is only counted: no feature depends on it. */

export const STAGE_OPTIONS = ['CAMPUS', 'EXPERIENCED', 'CAREER_CHANGE'] as const;
export const CATEGORY_OPTIONS = ['TECH', 'PRODUCT', 'BUSINESS', 'OTHER'] as const;
export const TECH_SUB_OPTIONS = [
  'TECH_BACKEND',
  'TECH_FRONTEND',
  'TECH_CLIENT',
  'TECH_ALGO_AI',
  'TECH_TEST',
  'TECH_OPS',
  'TECH_OTHER',
] as const;

export type CareerStage = (typeof STAGE_OPTIONS)[number];
type RoleCategory = (typeof CATEGORY_OPTIONS)[number];
type TechSubTrack = (typeof TECH_SUB_OPTIONS)[number];
export type RoleTrack = RoleCategory | TechSubTrack;

export interface Career {
  careerStage: CareerStage | null;
  /** One field holds both levels: a sub-track implies "TECH". */
  roleTrack: RoleTrack | null;
}

export interface CareerProfile extends Career {
  /** When the user declined to say. */
  careerProfileAskedAt: string | null;
}

/** Where a change was made. */
export type CareerSource = 'settings' | 'report_card';

export const EMPTY_CAREER: Readonly<Career> = { careerStage: null, roleTrack: null };

export const CAREER_LABELS: Readonly<Record<CareerStage | RoleTrack, TextKey>> = {
  CAMPUS: 'settings.career.stageCampus',
  EXPERIENCED: 'settings.career.stageExperienced',
  CAREER_CHANGE: 'settings.career.stageCareerChange',
  TECH: 'settings.career.trackTech',
  PRODUCT: 'settings.career.trackProduct',
  BUSINESS: 'settings.career.trackBusiness',
  OTHER: 'settings.career.trackOther',
  TECH_BACKEND: 'settings.career.subBackend',
  TECH_FRONTEND: 'settings.career.subFrontend',
  TECH_CLIENT: 'settings.career.subClient',
  TECH_ALGO_AI: 'settings.career.subAlgoAi',
  TECH_TEST: 'settings.career.subTest',
  TECH_OPS: 'settings.career.subOps',
  TECH_OTHER: 'settings.career.subOther',
};

const isTechSub = (track: RoleTrack): track is TechSubTrack => track.startsWith('TECH_');

export function categoryOf(track: RoleTrack | null): RoleCategory | null {
  // What the server has stored may be no text at all, which counts as nothing chosen.
  if (!track || typeof track !== 'string') return null;
  return isTechSub(track) ? 'TECH' : track;
}

/** Picking what is chosen already takes the choice back. */
export function pickStage<Kept extends Career>(current: Kept, stage: CareerStage): Kept {
  return { ...current, careerStage: current.careerStage === stage ? null : stage };
}

export function pickCategory<Kept extends Career>(current: Kept, category: RoleCategory): Kept {
  return { ...current, roleTrack: categoryOf(current.roleTrack) === category ? null : category };
}

export function pickTechSub<Kept extends Career>(current: Kept, sub: TechSubTrack): Kept {
  return { ...current, roleTrack: current.roleTrack === sub ? 'TECH' : sub };
}

export function canClearCareer({ careerStage, roleTrack }: Career): boolean {
  return Boolean(careerStage || roleTrack);
}

export function careerPatch(before: Career, after: Career): Partial<Career> | null {
  const { careerStage, roleTrack } = after;
  const patch = {
    ...(careerStage !== before.careerStage && { careerStage }),
    ...(roleTrack !== before.roleTrack && { roleTrack }),
  };
  return Object.keys(patch).length > 0 ? patch : null;
}

export function shouldShowCareerAsk(profile: CareerProfile | undefined): boolean {
  return profile !== undefined && !profile.careerProfileAskedAt && !canClearCareer(profile);
}

export function careerAskComplete({ careerStage, roleTrack }: Career): boolean {
  return Boolean(careerStage && roleTrack);
}
