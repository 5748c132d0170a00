import { App } from 'antd';
import { useId } from 'react';
import type { RecentInterviewConfig } from '#shared/api/interview';
import { applyRecentConfig } from '#shared/launch/launch-form';
import { t } from '#shared/text/i18n';
import { joinPresent } from '#shared/text/join-present';
import { Chip } from '../../frame/widgets/chips';
import type { LaunchFormControl } from './use-launch-form';

interface RecentConfigsProps extends Pick<LaunchFormControl, 'resumes'> {
  configs: readonly RecentInterviewConfig[];
  onFill: LaunchFormControl['update'];
}

/** One press fills the form as it was for an earlier interview. */
export function RecentConfigs({ configs, resumes, onFill }: RecentConfigsProps) {
  const { message } = App.useApp();
  const titleId = useId();
  if (configs.length === 0) return null;

  function fill(config: RecentInterviewConfig): void {
    onFill((said) => applyRecentConfig(said, config, resumes));
    void message.success(t('interview.config.historyFilled'));
  }

  return (
    <section className="qv-recent-configs" aria-labelledby={titleId}>
      <span id={titleId}>{t('interview.config.recent')}</span>
      <div>
        {configs.map((config) => {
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
