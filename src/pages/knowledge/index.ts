export { AnswerText } from './sources/answer-text';
export { OperationRecoverySlot } from './sources/operation-recovery';
export {
  AnswerReferencesSection,
  answerSourceTitlesLoader,
  expansionSourceTitlesLoader,
} from './sources/references';
export { AnswerRevisionHistorySlot } from './sources/revision-history';
export { KnowledgeSourcesSlot } from './sources/sources-panel';
