import { useEffect } from 'react';
import { core, tryCore } from '../bridge';
import { useUpdateStore } from '../stores/update-store';
import { followUpdates, replayUpdates } from './update-events';

/** Keeps this window informed whether an interview runs, and how the application's update goes. */
export function useCoreNews(): void {
  useEffect(() => {
    const updates = useUpdateStore.getState;
    let wanted = true;
    const ends = [
      followUpdates(useUpdateStore),
      core().on('interview:active', ({ active }) => updates().setInterviewActive(active)),
    ];

    const catchUp = async (): Promise<void> => {
      const { interviewStateRevision } = updates();
      const active = await tryCore('interview:is-active');
      if (wanted) updates().setInterviewActive(active, interviewStateRevision);
      const state = await tryCore('update:state');
      if (wanted && state) replayUpdates(useUpdateStore, state);
    };
    void catchUp();

    return () => {
      wanted = false;
      for (const end of ends) end();
      // Nobody follows the update on the login page: the next layout has to catch up anew.
      useUpdateStore.setState({ stage: 'idle', modalVisible: false, forcedDownloadFailed: null });
    };
  }, []);
}
