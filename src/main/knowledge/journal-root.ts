/*
 * Places the journals in a folder under Electron's userData directory.
 */
import { join } from 'node:path';
import { app } from 'electron';

export const journalRoot = (): string => join(app.getPath('userData'), 'knowledge-operations');
