export { createSttCredentialsClient } from './credentials-client';
export { type AudioTrace, createAudioTrace } from './diagnostics/audio-trace';
export {
  createSttDebugSink,
  isSttDebugEnabled,
  runtimeDiagnostic,
  SendDiagnostics,
} from './diagnostics/debug-log';
export type { SttAbortKind, SttControllerOptions } from './lanes/context';
export { SttController } from './lanes/controller';
export { type SttLatencyState, type SttUsageRecord, sendSttReport } from './report';
export { TranscriptForwarder } from './transcript/forwarder';
export { sumTranscriptStats, type TranscriptStats } from './transcript/stats';
