import { isInterviewActive, onInterviewStateChange } from './interview-state';
import { isPracticeActive, onPracticeStateChange } from './practice-state';

/** Whether somebody is in an interview or a practice, which nothing else may disturb or end. */
export function isUserOccupied(): boolean {
  return isInterviewActive() || isPracticeActive();
}

export function onOccupationChange(listener: (occupied: boolean) => void): () => void {
  const changed = (): void => listener(isUserOccupied());
  const ends = [onInterviewStateChange(changed), onPracticeStateChange(changed)];
  return () => {
    for (const end of ends) end();
  };
}
