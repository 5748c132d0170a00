import type { SttChannel } from '#shared/audio/channel';

export interface TranscriptStats {
  /** Those with words that were published. */
  sentences: Record<SttChannel, number>;
  echoDropped: number;
  recovered: number;
  gapSeconds: number;
}

export function sumTranscriptStats(list: readonly TranscriptStats[]): TranscriptStats {
  const sum = (pick: (stats: TranscriptStats) => number) =>
    list.reduce((total, stats) => total + pick(stats), 0);
  return {
    sentences: {
      interviewer: sum((stats) => stats.sentences.interviewer),
      me: sum((stats) => stats.sentences.me),
    },
    echoDropped: sum((stats) => stats.echoDropped),
    recovered: sum((stats) => stats.recovered),
    gapSeconds: sum((stats) => stats.gapSeconds),
  };
}
