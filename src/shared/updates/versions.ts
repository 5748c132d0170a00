import { compareVersions } from '#shared/base/compare-versions';

const SUFFIX_MARK = /[-+]/;

/** By the three numbers alone: a release is no update for its own beta, nor the other way round. */
export function cmpVer(a: string, b: string): number {
  const numbers = (version: string): string => version.split(SUFFIX_MARK)[0] ?? '';
  return compareVersions(numbers(a), numbers(b));
}

/** Among equal numbers a tagged version is the lower one, so that a beta can be withdrawn. */
export function compareSemver(a: string, b: string): number {
  const byNumbers = cmpVer(a, b);
  const [tagA, tagB] = [a, b].map((version) => version.split(SUFFIX_MARK)[1]?.toLowerCase());
  if (byNumbers !== 0) return byNumbers;
  if (!tagA || !tagB) return Number(!tagA) - Number(!tagB);
  return Number(tagA > tagB) - Number(tagA < tagB);
}
