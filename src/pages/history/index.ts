export { AccountExportSectionGate } from './exports/account-export-section';
export { useInterviewListExport } from './exports/use-interview-list-export';
