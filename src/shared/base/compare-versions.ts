const COMPONENTS = [0, 1, 2];

/** By the first three numbers. One that is missing or can't be read counts as 0. */
export function compareVersions(a: string, b: string): number {
  const component = (version: string, index: number): number =>
    Number.parseInt(version.split('.')[index] ?? '', 10) || 0;
  const differences = COMPONENTS.map((index) => component(a, index) - component(b, index));
  return Math.sign(differences.find((difference) => difference !== 0) ?? 0);
}
