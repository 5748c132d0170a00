import { WarningOutlined } from '@ant-design/icons';
import { Button } from 'antd';
import type { InterviewerCard } from '#shared/interview/interviewer-silence';
import { t } from '#shared/text/i18n';
import { useLive } from '../live/live-context';
import { dismissSilenceCard, openAudioSettings } from '../live/sound-check';

const TEXTS = {
  'no-frames': { title: 'noFramesBody', body: undefined },
  'no-sound': { title: 'noSoundTitle', body: 'noSoundBodyDevice' },
  'no-speech': { title: 'noSpeechTitle', body: 'noSpeechBody' },
} as const;

/** Why the interviewer may not be heard, and what can be done meanwhile. */
export function SilenceHintCard({ hint }: { hint: InterviewerCard }) {
  const live = useLive();
  const { title, body } = TEXTS[hint];
  return (
    <div className="qv-transcript-silence" role="status">
      <strong>
        <WarningOutlined aria-hidden /> {t(`floating.silence.${title}`)}
      </strong>
      {body && <div>{t(`floating.silence.${body}`)}</div>}
      <small>{t('floating.silence.fallback')}</small>
      <div className="qv-transcript-silence-buttons">
        <Button size="small" onClick={() => openAudioSettings(live)}>
          {t('floating.silence.openAudio')}
        </Button>
        <Button type="text" size="small" onClick={() => dismissSilenceCard(live)}>
          {t('floating.silence.dismiss')}
        </Button>
      </div>
    </div>
  );
}
