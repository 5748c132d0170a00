import { createHash } from 'node:crypto';
import type { LoginProvider } from '#shared/api/session';
import { type Reply, raw } from '../replies';
import { Refusal } from '../routes';

/** What the other providers show, as far as a login needs it. A click takes the place of a scan. */

export const PROVIDER_NAMES = { wechat: '微信', alipay: '支付宝', douyin: '抖音' };

/** Whose phone scans: the `code` that the provider hands to our server. */
export const SCANNERS = { own: 'own-account', other: 'another-account' };

/** WeChat's page asks there how far the scan is, and doesn't count as loaded before it is told. */
export const SCAN_QUESTION = 'l/qrconnect';

const SQUARES = 21;

export function consentPage(provider: LoginProvider, query: URLSearchParams): Reply {
  const back = URL.parse(query.get('redirect_uri') ?? '');
  const state = query.get('state');
  if (!back || !state || !/^https?:$/.test(back.protocol)) {
    throw new Refusal(400, 'redirect_uri and state are required');
  }
  const isWechat = provider === 'wechat';
  // WeChat's page leads the whole window back to us, unless its address says otherwise.
  const target = isWechat && query.get('self_redirect') !== 'true' ? '_top' : '_self';
  const link = (answer: Record<string, string>, content: string): string => {
    back.search = String(new URLSearchParams({ ...answer, state }));
    const href = back.href.replaceAll('&', '&amp;').replaceAll('"', '%22');
    return `<a href="${href}" target="${target}">${content}</a>`;
  };
  return page(`<h1>${PROVIDER_NAMES[provider]}登录</h1>
${link({ code: SCANNERS.own }, `${pattern(state)}<br>扫码并确认`)}
<p>${link({ code: SCANNERS.other }, '用另一个账号扫码')} · ${link({}, '拒绝')}</p>
${isWechat ? `<iframe src="${SCAN_QUESTION}" hidden></iframe>` : ''}`);
}

export const callbackPage = (text: string): Reply => page(`<h1>${text}</h1>`);

function page(content: string): Reply {
  return raw(
    'text/html; charset=utf-8',
    `<!doctype html><html lang="zh-CN"><title>授权登录</title>
<style>body{margin:32px 0;font:14px/2 sans-serif;text-align:center}h1{font-size:18px}</style>
<main>${content}</main></html>`,
  );
}

/** Looks like a QR code, another one for each ticket. No phone could reach this server anyway. */
function pattern(seed: string): string {
  const bits = createHash('sha512').update(seed).digest();
  const squares = Array.from({ length: SQUARES * SQUARES }, (_, at) => {
    const [x, y] = [at % SQUARES, Math.floor(at / SQUARES)];
    const fromCorner = Math.min(
      ...[
        [3, 3],
        [17, 3],
        [3, 17],
      ].map(([cx = 0, cy = 0]) => Math.max(Math.abs(x - cx), Math.abs(y - cy))),
    );
    const isDark =
      fromCorner <= 4 ? ![2, 4].includes(fromCorner) : (bits.readUInt8(at >> 3) >> (at % 8)) & 1;
    return isDark ? `M${x} ${y}h1v1h-1z` : '';
  });
  return `<svg width="210" height="210" viewBox="0 0 ${SQUARES} ${SQUARES}"><path d="${squares.join('')}"/></svg>`;
}
