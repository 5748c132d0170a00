/*
 * Decides what happens to each request that the browser pauses, either before it is sent or once
 * its response has begun. Questions about keys are answered on the spot, navigations need the
 * page's admission, and responses pass through the session's header rewriting. A paused request
 * waits until a command with its id continues, fulfils or fails it, so each path ends in one such
 * command.
 */
import type { OnHeadersReceivedListenerDetails } from 'electron';
import type { Protocol, Session } from '../chromium/connection';
import { KEY_QUESTION_PATH, type KeyQuestion } from '../page/messages';
import { playedAddress } from '../played-sites';
import type { WebFrameMain } from './frames';
import type { WebContents } from './web-contents';

type Paused = Protocol.Events['Fetch.requestPaused'];

/** Answers what Chromium holds back until the core has had its say. */
export function answerRequests(contents: WebContents, session: Session): void {
  session.on('Fetch.requestPaused', (paused) => {
    const { requestId } = paused;
    const frame = contents.frames.find(paused.frameId);
    // The order matters: key questions are taken out first, so they reach neither the network nor
    // the header rewriting.
    if (paused.request.url.includes(KEY_QUESTION_PATH)) {
      answerKeyQuestion(contents, session, paused);
    } else if (isResponse(paused)) {
      // A page that closes meanwhile takes its requests along.
      rewriteResponse(contents, session, paused, frame).catch(() => {});
    } else if (!frame || !isNavigation(paused) || contents.admits(frame, addressOf(paused))) {
      // Requests of unknown frames, subresources and redirected navigations come here without the
      // core being asked.
      void letThrough(session, paused);
    } else {
      session.tell('Fetch.failRequest', { requestId, errorReason: 'Aborted' });
    }
  });
}

/**
 * Requests with a played address are fetched here and handed over whole. An error status such as
 * 404 is still a reply and keeps its code; only a fetch that throws becomes a failed connection.
 */
async function letThrough(session: Session, { requestId, request }: Paused): Promise<void> {
  const played = playedAddress(request.url);
  if (!played) return session.tell('Fetch.continueRequest', { requestId });
  try {
    const reply = await fetch(played);
    session.tell('Fetch.fulfillRequest', {
      requestId,
      responseCode: reply.status,
      responseHeaders: headersFromRecord(Object.fromEntries(reply.headers)),
      body: Buffer.from(await reply.arrayBuffer()).toString('base64'),
    });
  } catch {
    session.tell('Fetch.failRequest', { requestId, errorReason: 'ConnectionFailed' });
  }
}

/**
 * The same event reports both stages, and only a response has a status or an error reason.
 */
function isResponse(paused: Paused): boolean {
  return paused.responseStatusCode !== undefined || paused.responseErrorReason !== undefined;
}

function addressOf({ request }: Paused): string {
  return request.url + (request.urlFragment ?? '');
}

/**
 * The follow-up of a redirect names the request it came from, so a navigation is put to the core
 * only for its first address.
 */
function isNavigation(paused: Paused): boolean {
  return paused.resourceType === 'Document' && paused.redirectedRequestId === undefined;
}

/**
 * The question travels as encoded JSON in the query, and the answer goes back as one base64 word.
 */
function answerKeyQuestion(contents: WebContents, session: Session, paused: Paused): void {
  const question = new URL(paused.request.url).search.slice(1);
  const swallowed = contents.swallowsKey(JSON.parse(decodeURIComponent(question)) as KeyQuestion);
  session.tell('Fetch.fulfillRequest', {
    requestId: paused.requestId,
    responseCode: 200,
    responseHeaders: [{ name: 'Access-Control-Allow-Origin', value: '*' }],
    body: btoa(swallowed ? 'swallowed' : 'free'),
  });
}

async function rewriteResponse(
  contents: WebContents,
  session: Session,
  paused: Paused,
  frame: WebFrameMain | undefined,
): Promise<void> {
  const { requestId, responseStatusCode, responseHeaders = [] } = paused;
  // An error reason without a status means there are no headers to rewrite, so the failure takes
  // its course.
  if (responseStatusCode === undefined) return session.tell('Fetch.continueRequest', { requestId });

  // The numeric id joins all digits of the browser's id, so 'job-12.0' gives 120.
  const details = {
    id: Number.parseInt(requestId.replace(/\D/g, ''), 10),
    url: paused.request.url,
    method: paused.request.method,
    resourceType: resourceTypeOf(paused, frame),
    referrer: paused.request.headers.Referer ?? '',
    timestamp: Date.now(),
    statusLine: `HTTP/1.1 ${responseStatusCode} ${paused.responseStatusText ?? ''}`.trim(),
    statusCode: responseStatusCode,
    responseHeaders: headersToRecord(responseHeaders),
    webContents: contents,
    webContentsId: contents.id,
    ...(frame ? { frame } : {}),
  } as unknown as OnHeadersReceivedListenerDetails;
  const answer = await contents.session.rewriteHeaders(details);
  if (answer.cancel) {
    return session.tell('Fetch.failRequest', { requestId, errorReason: 'BlockedByClient' });
  }
  // 302 / 100 rounds down to 3, and so does 304. Such responses go on as they came, even if the
  // answer has new headers.
  const isRedirect = Math.floor(responseStatusCode / 100) === 3;
  if (!answer.responseHeaders || isRedirect) {
    return session.tell('Fetch.continueRequest', { requestId });
  }
  // The answer's headers replace the whole list, so one that the answer leaves out is gone.
  const rewritten = {
    requestId,
    responseCode: responseStatusCode,
    responseHeaders: headersFromRecord(answer.responseHeaders),
  };
  if (paused.resourceType !== 'Document') return session.tell('Fetch.continueResponse', rewritten);

  // Chromium has read a document's content policy before it asks us, and would keep to it; it
  // reads the policy of a document that we hand over ourselves.
  const { body, base64Encoded } = await session.send('Fetch.getResponseBody', { requestId });
  // The command takes its body in base64, so a body that came as text is encoded first.
  session.tell('Fetch.fulfillRequest', {
    ...rewritten,
    body: base64Encoded ? body : Buffer.from(body).toString('base64'),
  });
}

function resourceTypeOf(
  { resourceType }: Paused,
  frame: WebFrameMain | undefined,
): OnHeadersReceivedListenerDetails['resourceType'] {
  switch (resourceType) {
    case 'Document':
      // A document whose frame is unknown counts as the main frame's.
      return frame?.parent ? 'subFrame' : 'mainFrame';
    case 'Stylesheet':
      return 'stylesheet';
    case 'Script':
      return 'script';
    case 'Image':
      return 'image';
    case 'Font':
      return 'font';
    case 'Media':
      return 'media';
    case 'XHR':
    case 'Fetch':
      return 'xhr';
    default:
      return 'other';
  }
}

/**
 * Repeated names keep all their values in order: two `Set-Cookie` entries become one list of two.
 * Names that differ in case stay apart.
 */
function headersToRecord(entries: Protocol.Fetch.HeaderEntry[]): Record<string, string[]> {
  const headers: Record<string, string[]> = {};
  for (const { name, value } of entries) {
    headers[name] ??= [];
    headers[name].push(value);
  }
  return headers;
}

function headersFromRecord(
  headers: Record<string, string | string[]>,
): Protocol.Fetch.HeaderEntry[] {
  // A single string counts as a list of one, and `{ A: ['1', '2'] }` gives two entries named A.
  return Object.entries(headers).flatMap(([name, values]) =>
    [values].flat().map((value) => ({ name, value })),
  );
}
