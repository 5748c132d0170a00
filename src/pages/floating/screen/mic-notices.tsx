import { AudioMutedOutlined } from '@ant-design/icons';
import { Button } from 'antd';
import { type MicIssueKind, micIssueView } from '#shared/audio/mic-issue';
import { t } from '#shared/text/i18n';
import { tryCore } from '../../frame/bridge';
import { Banner } from '../../frame/widgets/banner';
import { StatusDot } from '../../frame/widgets/status-dot';
import { useLive, useLiveState } from '../live/live-context';
import { openSettings } from '../live/panels';
import { without } from '../live/state';
import { QuietButton } from './quiet-button';

const textOf = (issue: MicIssueKind): string =>
  t(issue === 'failed' ? 'floating.mic.failed' : 'floating.mic.notFound');

function useMicIssueShownAs(shape: 'banner' | 'dot'): MicIssueKind | null {
  return useLiveState(({ micIssue, dismissedMicIssues }) =>
    micIssueView(micIssue, dismissedMicIssues) === shape ? micIssue : null,
  );
}

export function MicBanner() {
  const live = useLive();
  const issue = useMicIssueShownAs('banner');
  if (!issue) return null;
  const dismiss = () =>
    live.set({ dismissedMicIssues: new Set(live.get().dismissedMicIssues).add(issue) });
  return (
    <Banner
      className="qv-floating-mic-banner"
      tone="warning"
      icon={<AudioMutedOutlined />}
      title={textOf(issue)}
      closeLabel={t('floating.mic.close')}
      onClose={dismiss}
      action={
        <>
          <Button type="primary" size="small" onClick={() => openSettings(live, 'audio')}>
            {t('floating.mic.switch')}
          </Button>
          {issue === 'failed' && (
            <Button size="small" onClick={() => tryCore('permission:open-settings', 'microphone')}>
              {t('floating.mic.openSettings')}
            </Button>
          )}
        </>
      }
    />
  );
}

/** All that is left of a dismissed banner, and the way back to it. */
export function MicDot() {
  const live = useLive();
  const issue = useMicIssueShownAs('dot');
  if (!issue) return null;
  const restore = () =>
    live.set({ dismissedMicIssues: without(live.get().dismissedMicIssues, issue) });
  return (
    <QuietButton icon={<StatusDot tone="warning" />} label={textOf(issue)} onClick={restore} />
  );
}
