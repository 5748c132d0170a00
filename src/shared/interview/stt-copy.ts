/*
 * Holds the fixed recognition texts and words the label for a stretch of missing speech.
 */
import type { GapReason } from '#shared/recognition/transcript-event';

/** The floating window's fixed words about recognition and regeneration. */
export const STT_COPY = {
  candidate: '识别中…',
  regenerated: '已更新参考回答',
  regenerating: '问题已补充 · 更新中，暂显示上一版',
  regenerationFailed: '更新未完成 · 保留上一版',
  reconnecting: '语音识别重新连接中',
  failover: '已切换到备用线路',
  disabled: '语音识别暂不可用，可手动输入问题或截图',
} as const;

export function gapLabel(seconds: number, reason?: GapReason): string {
  if (reason === 'unconfirmed-speaker') return '这段语音的说话人无法确认，未计入回答';
  // Rounded, but at least one second: 0.4 rounds to 0 and reads as 1.
  return `网络中断，约 ${Math.max(1, Math.round(seconds))} 秒语音未转写`;
}
