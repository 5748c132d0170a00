type ListViewState = 'list' | 'loading' | 'error' | 'empty';

/** What a list shows. Its items stay while it reloads, and when that fails. */
export function listViewState(facts: {
  count: number;
  loading: boolean;
  failed: boolean;
}): ListViewState {
  if (facts.count > 0) return 'list';
  if (facts.loading) return 'loading';
  return facts.failed ? 'error' : 'empty';
}
