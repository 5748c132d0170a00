import type { MessageInstance } from 'antd/es/message/interface';
import { followEnding } from './ending';
import { followExpansions } from './expansions';
import { followInterview } from './interview';
import { followKnowledgeAnswers } from './knowledge-answers';
import { askAudioState, followLines } from './lines';
import { type Live, together } from './live';
import { followRounds } from './rounds';
import { followScreenshots } from './screenshots';
import { followSelection } from './selection';
import { followSoundCheck } from './sound-check';
import { followStalls } from './stalls';
import { followTranscript } from './transcript';

/** Follows all that the core tells of the interview, until the returned end is called. */
export function startLive(live: Live, messages: MessageInstance): () => void {
  const stop = together(
    followTranscript(live),
    followRounds(live),
    followStalls(live),
    followKnowledgeAnswers(live),
    followScreenshots(live),
    followExpansions(live),
    followSelection(live),
    followLines(live, messages),
    followSoundCheck(live),
    followEnding(live),
    // Last, because it asks for the context, and what follows from that must find everybody listening.
    followInterview(live),
    () => live.timers.toast.clear(),
    () => live.timers.flash.clear(),
  );
  // After the context, whose reply would clear the failure of capture that this one may tell of.
  void askAudioState(live);
  return stop;
}
