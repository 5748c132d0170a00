import { isInterviewActive } from './interview-state';
import { isPracticeActive } from './practice-state';

/** Whether somebody is in an interview or a practice, which nothing else may disturb or end. */
export function isUserOccupied(): boolean {
  return isInterviewActive() || isPracticeActive();
}
