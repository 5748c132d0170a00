import { queryOptions, useQuery } from '@tanstack/react-query';
import { sendOnce } from '#shared/api/repeat';
import { QK } from '#shared/query/keys';
import { anyResumeParsing, type Resume } from '#shared/resumes/resume';
import { api } from '../frame/api/api';
import { whileSignedIn } from '../frame/hooks/use-signed-in-id';
import { queryClient } from '../frame/query/query-client';
import { readAnew } from '../frame/query/read-anew';
import { dropUnsavedOf } from '../frame/saved-text';
import { pageClock } from '../frame/time/page-clock';

/** The signed-in user's résumés, in the server's order. */
const LIST = queryOptions({
  queryKey: QK.resumes,
  queryFn: () => api.getResumes(),
  // Another device may have uploaded one just now.
  staleTime: 0,
  // Whoever has a bad line at the start of an interview chooses from those that an earlier page has read.
  gcTime: Number.POSITIVE_INFINITY,
});

const NONE: Resume[] = [];

/** With `reads: false` for a part of a page that reads them already. */
export function useResumes({ reads = true } = {}) {
  const list = useQuery({ ...LIST, enabled: reads });
  const { data: resumes = NONE, isSuccess, isError, isFetching } = list;
  const isKnown = isSuccess || resumes.length > 0;
  return {
    ...list,
    /** Those that were read last stay when a later read fails. */
    resumes,
    /** Only then does an empty list mean that there are none. */
    isKnown,
    /** There is nothing to show, because the server didn't give it. */
    isMissing: isError && !isFetching && !isKnown,
  };
}

/** For those who need them once; they fail where the server doesn't give them. */
export const readResumes = (): Promise<Resume[]> => queryClient.fetchQuery(LIST);

export const lastReadResumes = (): Resume[] => queryClient.getQueryData(LIST.queryKey) ?? NONE;

/** For what the server itself has changed. */
export const readResumesAnew = (): Promise<void> => readAnew(queryClient, LIST.queryKey);

/*
 * Each of these changes the list once its request has succeeded, and fails with that request. After a
 * lost reply the list tells whether it has.
 */

export function uploadResume(fileName: string, fileBase64: string): Promise<Resume> {
  const before = queryClient.getQueryData(LIST.queryKey);
  const isNew = (one: Resume): boolean =>
    one.fileName === fileName && before?.some(({ id }) => id === one.id) === false;
  const upload = () => api.uploadResume(fileName, fileBase64);
  const added = settled(upload, (now) => now.find(isNew));
  // A poll may have brought it already.
  return changed(added, (resumes, one) => [one, ...without(resumes, one.id)]);
}

export async function deleteResume(id: string): Promise<void> {
  await changed(api.deleteResume(id), (resumes) => without(resumes, id));
  dropUnsavedOf(`resume ${id}`);
}

export function reparseResume(id: string): Promise<unknown> {
  const isReading = (one: Resume): boolean => one.id === id && anyResumeParsing([one]);
  const submitted = settled(
    () => api.reparseResume(id),
    (now) => now.some(isReading) || undefined,
  );
  return changed(submitted, (resumes) =>
    resumes.map((one) => (one.id === id ? { ...one, parseStatus: 'PARSING' } : one)),
  );
}

/** Does nothing to the list once it is somebody else's. */
async function changed<Reply>(
  write: Promise<Reply>,
  change: (resumes: Resume[], reply: Reply) => Resume[],
): Promise<Reply> {
  const isSignedIn = whileSignedIn();
  const reply = await write;
  if (isSignedIn()) {
    queryClient.setQueryData(LIST.queryKey, (before) => before && change(before, reply));
    void readResumesAnew();
  }
  return reply;
}

/** What came of a write: `find` looks for it in the list unless the server has refused it. */
function settled<Result>(
  write: () => Promise<Result>,
  find: (resumes: Resume[]) => Result | undefined,
): Promise<Result> {
  return sendOnce(pageClock, write, async () => find(await api.getResumes()));
}

function without(resumes: Resume[], id: string): Resume[] {
  return resumes.filter((resume) => resume.id !== id);
}
