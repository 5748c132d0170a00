import type { Protocol, Session } from '../chromium/connection';
import { ShellEvent } from '../strict';
import type { WebContents } from './web-contents';

/** From the least important to the most, as the older form of the event counts them. */
const LEVELS = ['debug', 'info', 'warning', 'error'] as const;
type Level = (typeof LEVELS)[number];

/** Passes on what a page writes to its console, and the errors that nobody caught. */
export function watchConsole(contents: WebContents, session: Session): void {
  const tell = (level: Level, message: string, line = 0, sourceId = '') => {
    const lineNumber = line + 1;
    const details = { level, message, lineNumber, sourceId, frame: contents.mainFrame };
    const rank = LEVELS.indexOf(level);
    const event = ShellEvent.with(details);
    contents.emit('console-message', event, rank, message, lineNumber, sourceId);
  };
  session.on('Runtime.consoleAPICalled', ({ type, args, stackTrace }) => {
    const place = stackTrace?.callFrames[0];
    tell(levelOf(type), args.map(textOf).join(' '), place?.lineNumber, place?.url);
  });
  session.on('Runtime.exceptionThrown', ({ exceptionDetails }) => {
    const { exception, text, lineNumber, url } = exceptionDetails;
    tell('error', `Uncaught ${exception?.description ?? text}`, lineNumber, url);
  });
  // What the browser itself has to say, such as what the content policy refused. The real shell
  // keeps failed requests to itself.
  session.on('Log.entryAdded', ({ entry: { source, level, text, lineNumber, url } }) => {
    if (source !== 'network') tell(level === 'verbose' ? 'debug' : level, text, lineNumber, url);
  });
  session.tell('Log.enable');
}

function levelOf(type: string): Level {
  if (type === 'error' || type === 'assert') return 'error';
  if (type === 'warning' || type === 'debug') return type;
  return 'info';
}

function textOf({ value, description, type }: Protocol.Runtime.RemoteObject): string {
  return value === undefined ? (description ?? type) : String(value);
}
