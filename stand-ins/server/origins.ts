import type { IncomingMessage, ServerResponse } from 'node:http';

/** Pages loaded from files have the origin "file://"; those of the development server are local. */
const PAGE_ORIGIN = /^(null|file:\/\/|http:\/\/(127\.0\.0\.1|localhost)(:\d+)?)$/;

/** Lets the application's pages read the replies, with whatever headers they send. */
export function admitPages(request: IncomingMessage, response: ServerResponse): void {
  const { origin } = request.headers;
  if (!origin || !PAGE_ORIGIN.test(origin)) return;
  response.setHeader('Access-Control-Allow-Origin', origin);
  response.setHeader('Vary', 'Origin');
  if (request.method !== 'OPTIONS') return;
  response.setHeader('Access-Control-Allow-Methods', 'GET, POST, PUT, PATCH, DELETE');
  response.setHeader('Access-Control-Max-Age', '600');
  const wanted = request.headers['access-control-request-headers'];
  if (wanted) response.setHeader('Access-Control-Allow-Headers', wanted);
}
