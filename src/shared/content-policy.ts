import { DEV_ORIGIN, WECHAT_FRAME_ORIGIN } from '#shared/deployment-settings';

type Directives = readonly (readonly [name: string, ...sources: string[]])[];

/**
 * What our pages may load and reach. Pages that come over HTTP get it as a response header. The
 * packaged entry page is loaded from a file, which has no headers, so it carries the same policy in
 * a meta element. There `frame-ancestors`, `sandbox` and the reporting directives would be ignored:
 * should one of them ever be needed, it has to come another way.
 */
export function contentPolicy(build: { packaged: boolean; apiOrigin: string }): string {
  const directives = build.packaged ? packaged(build.apiOrigin) : development(build.apiOrigin);
  return `${directives.map((directive) => directive.join(' ')).join('; ')};`;
}

function packaged(apiOrigin: string): Directives {
  return [
    ['default-src', "'self'"],
    ['script-src', "'self'"],
    ['style-src', "'self'", "'unsafe-inline'"],
    ['img-src', "'self'", 'data:', 'blob:', 'https:'],
    ['media-src', "'self'", 'blob:'],
    ['connect-src', "'self'", apiOrigin],
    ['font-src', "'self'", 'data:'],
    ['frame-src', WECHAT_FRAME_ORIGIN, apiOrigin],
  ];
}

/** The development server puts scripts into the page and reloads it over a socket of its own. */
function development(apiOrigin: string): Directives {
  const server = [DEV_ORIGIN, DEV_ORIGIN.replace(/^http/, 'ws')];
  return [
    [
      'default-src',
      "'self'",
      "'unsafe-inline'",
      "'unsafe-eval'",
      ...server,
      apiOrigin,
      'data:',
      'blob:',
    ],
    ['img-src', "'self'", 'data:', 'blob:', 'https:'],
    ['connect-src', "'self'", ...server, apiOrigin],
    ['frame-src', WECHAT_FRAME_ORIGIN, apiOrigin],
  ];
}
