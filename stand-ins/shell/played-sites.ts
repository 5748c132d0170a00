import { parseUrl } from '#shared/base/parse-url';
import {
  ALIPAY_AUTHORIZE_ORIGIN,
  DOUYIN_AUTHORIZE_ORIGIN,
  WECHAT_FRAME_ORIGIN,
} from '#shared/deployment-settings';

const PLAYED_ORIGINS = [WECHAT_FRAME_ORIGIN, ALIPAY_AUTHORIZE_ORIGIN, DOUYIN_AUTHORIZE_ORIGIN];

/**
 * The application accepts the login providers' pages only at their own addresses. Where
 * `QUORVEL_PLAYED_SITES` names a server that plays them, this is where it has such a page.
 */
export function playedAddress(address: string): string | undefined {
  const sites = process.env.QUORVEL_PLAYED_SITES;
  const url = parseUrl(address);
  if (!sites || !url || !PLAYED_ORIGINS.includes(url.origin)) return undefined;
  return `${sites}/${url.host}${url.pathname}${url.search}`;
}
