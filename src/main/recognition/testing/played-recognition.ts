import type { SttChannel } from '#shared/audio/channel';
import { SAMPLE_RATE } from '#shared/audio/units';
import { parseSttCredentials, type SttProvider } from '#shared/recognition/credentials';
import type { SttLaneEvent } from '#shared/recognition/lane-event';
import { FakeClock } from '#shared/time/testing/fake-clock';
import { APP_ID } from '../../../../stand-ins/server/recognition/stream-b';
import type { SttControllerOptions } from '../lanes/context';
import { SttController } from '../lanes/controller';
import { createProviderSession } from '../providers/create-session';
import { PlayedSockets, speech } from './played-sockets';
import { describeResult } from './told';

const CREDENTIALS_LIFE_S = 600;

/** A controller with real sessions, whose server and sockets are played. Only "me" unless told. */
export class PlayedRecognition {
  readonly clock = new FakeClock();
  readonly sockets = new PlayedSockets();
  readonly controller: SttController;
  readonly events: SttLaneEvent[] = [];
  /** Results, gaps, statuses and aborts, in their order. */
  readonly told: string[] = [];
  readonly log: string[] = [];
  /** The reasons with which credentials were asked for. */
  readonly asked: string[] = [];
  /** What the next requests for credentials fail with. */
  readonly refusals: Error[] = [];
  policy: object = {};
  /** The one that a lane gets which has not failed over. */
  provider: SttProvider = 'stream-a';

  constructor(options: Partial<SttControllerOptions> = {}) {
    this.controller = new SttController({
      channels: ['me'],
      clock: this.clock,
      wallClock: () => this.clock.now(),
      credentials: async (_channel, reason) => this.#credentials(reason),
      createSession: (credentials, channel, context) =>
        createProviderSession(credentials, channel, {
          ...context,
          wsFactory: this.sockets.factory,
        }),
      onEvent: (_channel, event) => {
        this.events.push(event);
        if (event.type === 'gap') this.told.push(`lost ${event.seconds} s`);
        else if ('text' in event) this.told.push(describeResult(event));
      },
      onStatus: (status) => this.told.push(status),
      onAbort: (kind, errorCode) => this.told.push(`aborted ${kind} ${errorCode}`),
      log: (line) => this.log.push(line.replace('[stt:controller:me] ', '')),
      ...options,
    });
  }

  /** Starts, and leaves the first sockets unanswered. */
  async start(): Promise<this> {
    void this.controller.start();
    await this.wait();
    return this;
  }

  /** Starts until every lane is ready, and forgets what was told on the way. */
  async ready(): Promise<this> {
    await this.start();
    for (const socket of this.sockets.all) socket.accept();
    await this.wait();
    this.told.length = 0;
    return this;
  }

  wait(ms = 0): Promise<void> {
    return this.clock.advance(ms);
  }

  /** After a wait, the newest socket opens. */
  async accept(afterMs = 0): Promise<void> {
    await this.wait(afterMs);
    this.sockets.last.accept();
    await this.wait();
  }

  async refuse(afterMs = 0, code: 'AUTH' | 'NETWORK' = 'NETWORK'): Promise<void> {
    await this.wait(afterMs);
    this.sockets.last.refuse(code);
    await this.wait();
  }

  speak(fromMs: number, toMs: number, channel: SttChannel = 'me'): void {
    this.controller.send(channel, speech(fromMs, toMs));
  }

  #credentials(reason: string) {
    this.asked.push(reason);
    const refusal = this.refusals.shift();
    if (refusal) throw refusal;
    const secondProvider = reason === 'failover' || this.provider === 'stream-b';
    const parameters = { format: 'pcm', sample_rate: SAMPLE_RATE, max_sentence_silence: 600 };
    return parseSttCredentials({
      provider: 'any',
      wsUrl: `wss://provider.test/${this.asked.length}`,
      expiresAt: Math.floor(this.clock.now() / 1000) + CREDENTIALS_LIFE_S,
      policy: this.policy,
      ...(secondProvider ? { appId: APP_ID } : { token: 't', model: 'fast', parameters }),
    });
  }
}
