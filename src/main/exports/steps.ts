import { join } from 'node:path';
import { app } from 'electron';
import { appConfig } from '../config/load-config';
import { bareServer } from '../server/index';
import { systemClock } from '../time/system-clock';
import { answerAccountExport } from './account-export';
import { AccountExportTempJournal } from './account-export-temp';
import { answerResumePdf } from './resume-pdf';

/** What starting and quitting do for this area. */

export function registerAccountExportIPC(): void {
  const folder = join(app.getPath('userData'), 'account-export-temp');
  answerAccountExport({ journal: new AccountExportTempJournal(folder), server: bareServer });
}

export function registerResumePdfIPC(): void {
  answerResumePdf({ producerCode: appConfig.aigcProducerCode, clock: systemClock });
}
