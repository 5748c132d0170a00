/*
 * Fetches the newest interviews through the query cache and turns them into rows plus the state
 * the section should show. Mapping happens on each render, not in the cache, which keeps the raw
 * answer.
 */
import { useQuery } from '@tanstack/react-query';
import { type ListViewState, listViewState } from '#shared/list-view-state';
import { api } from '../frame/api/api';
import { type RecentRow, recentRow } from './recent-interviews-model';

const RECENT_COUNT = 5;

interface RecentInterviews {
  shows: ListViewState;
  rows: RecentRow[];
  retry: () => void;
}

/** The newest interviews, read anew with every visit: one may have ended since the last. */
export function useRecentInterviews(): RecentInterviews {
  // With a staleTime of 0, a new mount fetches again even if an answer is cached.
  const { data, isFetching, isError, refetch } = useQuery({
    queryKey: ['account', 'interviews', 'recent'],
    queryFn: () => api.getInterviews(1, RECENT_COUNT),
    staleTime: 0,
  });
  // Before the first answer there is no data, which gives an empty list.
  const rows = (data?.data ?? []).map(recentRow);
  return {
    shows: listViewState({ count: rows.length, loading: isFetching, failed: isError }),
    rows,
    retry: () => void refetch(),
  };
}
