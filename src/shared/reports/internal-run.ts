/**
 * Whether a run belongs to the makers of the application: its reports carry a mark, so that the
 * server can keep them apart from those of real users.
 */

const INTERNAL_RUN_ENV = 'QUORVEL_INTERNAL_RUN';
const INTERNAL_RUN_ARG = '--qv-internal-run';
/** The package name of builds that are tried out before their release. */
const CANDIDATE_PACKAGE_NAME = 'quorvel-candidate';

export interface RunFacts {
  env: Readonly<Record<string, string | undefined>>;
  argv: readonly string[];
  isPackaged: boolean;
  packageName: string | null;
}

export function isInternalRun({ env, argv, isPackaged, packageName }: RunFacts): boolean {
  return (
    env[INTERNAL_RUN_ENV] === '1' ||
    argv.includes(INTERNAL_RUN_ARG) ||
    !isPackaged ||
    packageName === CANDIDATE_PACKAGE_NAME
  );
}

export type ReportContext = Record<string, unknown>;

export function withInternalMark(
  context: ReportContext | undefined,
  internal: boolean,
): ReportContext | undefined {
  return internal ? { ...context, internal: true } : context;
}
