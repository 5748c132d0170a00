/*
 * Lists the setups of earlier interviews as chips and fills the launch form from the one that is
 * pressed. The resumes serve twice: to put a file name on a chip and to let `applyRecentConfig`
 * work out the new form state.
 */
import { App } from 'antd';
import { useId, useState } from 'react';
import type { RecentInterviewConfig } from '#shared/api/interview';
import { loadLastConfig } from '#shared/launch/last-config';
import { applyRecentConfig } from '#shared/launch/launch-form';
import { t } from '#shared/text/i18n';
import { joinPresent } from '#shared/text/join-present';
import { Chip } from '../../frame/widgets/chips';
import type { LaunchFormControl } from './use-launch-form';

interface RecentConfigsProps extends Pick<LaunchFormControl, 'resumes'> {
  userId: string;
  configs: readonly RecentInterviewConfig[];
  onFill: LaunchFormControl['update'];
}

/** One press fills the form as it was for an earlier interview. */
export function RecentConfigs({ userId, configs, resumes, onFill }: RecentConfigsProps) {
  const { message } = App.useApp();
  const titleId = useId();
  // Whoever has started an interview here will have some: they come into a place that is kept.
  const [keepsPlace] = useState(() => loadLastConfig(localStorage, userId) !== null);
  // No setups may just mean that they haven't come yet. For a user with a stored last setup an
  // empty box holds the place, so the form below doesn't jump; for others nothing is rendered.
  if (configs.length === 0) return keepsPlace && <div className="qv-recent-configs" />;

  function fill(config: RecentInterviewConfig): void {
    // Passes a function instead of a finished form, so the setup is applied to the state that
    // `onFill` supplies and not to one captured at render.
    onFill((said) => applyRecentConfig(said, config, resumes));
    void message.success(t('interview.config.historyFilled'));
  }

  return (
    <section className="qv-recent-configs" aria-labelledby={titleId}>
      <span id={titleId}>{t('interview.config.recent')}</span>
      <div>
        {configs.map((config) => {
          // Undefined when the setup's resume is no longer among the user's; the chip then ends
          // after company and round, without the file name in brackets.
          const fileName = resumes.find(({ id }) => id === config.resumeId)?.fileName;
          const rest = ` · ${joinPresent([config.company, config.round])}${fileName ? ` (${fileName})` : ''}`;
          return (
            <Chip
              key={JSON.stringify(config)}
              title={config.position + rest}
              onClick={() => fill(config)}
            >
              <span>
                <b>{config.position}</b>
                {rest}
              </span>
            </Chip>
          );
        })}
      </div>
    </section>
  );
}
