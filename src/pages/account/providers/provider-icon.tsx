/*
 * Draws a provider's icon in its colour from a lookup table; it is hidden from screen readers, so
 * the name has to come from the element around it.
 */
import { AlipayCircleFilled, TikTokFilled, WechatFilled } from '@ant-design/icons';
import type { LoginProvider } from '#shared/api/session';
import { THEME_COLORS } from '../../frame/theme/inline-tokens';

const ICONS = {
  wechat: [WechatFilled, THEME_COLORS.wechat],
  alipay: [AlipayCircleFilled, THEME_COLORS.alipay],
  douyin: [TikTokFilled, THEME_COLORS.textPrimary],
} as const;

export function ProviderIcon({ provider }: { provider: LoginProvider }) {
  const [Icon, color] = ICONS[provider];
  return <Icon style={{ color }} aria-hidden />;
}
