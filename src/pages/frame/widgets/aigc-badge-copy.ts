/*
 * Looks up a badge's texts at each call, not when the module loads.
 */
import { t } from '#shared/text/i18n';

/** What of a page a machine has made. */
export type AigcBadgeKind = 'content' | 'interviewer' | 'voice' | 'score';

export interface AigcBadgeCopy {
  /**
   * Serves as the visible text, the button's accessible name and the popover's heading.
   */
  label: string;
  tip: string;
}

export function aigcBadgeCopy(kind: AigcBadgeKind = 'content'): AigcBadgeCopy {
  // Without a default, a new kind lacking a case fails the type check under strict settings.
  switch (kind) {
    case 'interviewer':
      return { label: t('common.aigc.interviewer'), tip: t('common.aigc.interviewerTooltip') };
    case 'voice':
      return { label: t('common.aigc.voice'), tip: t('common.aigc.voiceTooltip') };
    case 'score':
      return { label: t('common.aigc.label'), tip: t('common.aigc.scoreTooltip') };
    case 'content':
      return { label: t('common.aigc.label'), tip: t('common.aigc.tooltip') };
  }
}
