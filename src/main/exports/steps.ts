import { appConfig } from '../config/load-config';
import { systemClock } from '../time/system-clock';
import { answerResumePdf } from './resume-pdf';

/** What starting and quitting do for this area. */

export function registerAccountExportIPC(): void {}

export function registerResumePdfIPC(): void {
  answerResumePdf({ producerCode: appConfig.aigcProducerCode, clock: systemClock });
}
