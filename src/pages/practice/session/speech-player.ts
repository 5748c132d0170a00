/*
 * Fetches the speech for one turn, plays it through an audio element and answers with how that
 * went. One abort signal runs through both the request and the playback, and a new play first
 * aborts the last one, so two never sound together.
 */
import type { Speech } from '#shared/endpoints/practice';
import {
  playRejectionFailure,
  type SpeechFailure,
  speechRequestFailure,
} from '#shared/practice/speech-failure';
import { api } from '../../frame/api/api';

type SpeechOutcome = 'ended' | 'stopped' | SpeechFailure;

/** Reads the questions of one session aloud, one at a time. */
export class SpeechPlayer {
  readonly #sessionId: string;
  #playback: AbortController | undefined;

  constructor(sessionId: string) {
    this.#sessionId = sessionId;
  }

  async play(turnId: string, rate: number): Promise<SpeechOutcome> {
    this.stop();
    this.#playback = new AbortController();
    const { signal } = this.#playback;
    // As the second argument of then, speechRequestFailure sees only a failed request. What
    // playAloud rejects with goes on to the catch.
    const outcome = await api
      .getPracticeSpeech(this.#sessionId, turnId, rate, signal)
      .then(
        (speech) => (signal.aborted ? 'stopped' : playAloud(speech, signal)),
        speechRequestFailure,
      )
      .catch(playRejectionFailure);
    return signal.aborted ? 'stopped' : outcome;
  }

  stop(): void {
    this.#playback?.abort();
  }
}

async function playAloud({ audio, mimeType }: Speech, signal: AbortSignal): Promise<SpeechOutcome> {
  if (audio.byteLength === 0) return { kind: 'empty' };
  const source = URL.createObjectURL(new Blob([audio], { type: mimeType }));
  const player = new Audio(source);
  try {
    return await new Promise<SpeechOutcome>((resolve, reject) => {
      signal.addEventListener('abort', () => resolve('stopped'));
      player.onended = () => resolve('ended');
      player.onerror = () => resolve({ kind: 'media', code: player.error?.code ?? null });
      player.play().catch(reject);
    });
  } finally {
    // Runs for every outcome, a stop included: silences the element before the blob's URL is given
    // up.
    player.pause();
    player.removeAttribute('src');
    URL.revokeObjectURL(source);
  }
}
