/*
 * Shows the interviewer as the form now describes them, with the settings for sound and typing.
 * Reading aloud and its rate belong to this form and go through change. Typing by default is a
 * lasting preference and goes to the preferences store instead. The microphone test keeps its own
 * state and takes only the disabled flag.
 */
import { Button, Switch } from 'antd';
import { interviewerStyleLabel, nextSpeechRate, practiceTypeLabel } from '#shared/practice/config';
import { mayReadAloud } from '#shared/practice/setup-form';
import { t } from '#shared/text/i18n';
import { usePreferencesStore } from '../../frame/stores/preferences-store';
import { KoiMascot } from '../../frame/widgets/koi-mascot';
import { List } from '../../frame/widgets/list';
import { SettingRow } from '../../frame/widgets/setting-row';
import type { SetupFieldProps } from './fields';
import { PracticeMicTest } from './mic-test';

/** Who will ask, and how the two will hear each other. */
export function InterviewerPanel(props: SetupFieldProps) {
  // Reading aloud is offered only if the capabilities allow it, and the rate button only while it
  // is switched on. Each press moves on to the next rate, shown with one decimal: 1 reads as 1.0.
  const { form, offer, startsByItself, change, disabled } = props;
  const types = usePreferencesStore(({ interview }) => interview.practiceDefaultTyping);
  const updatePreferences = usePreferencesStore(({ update }) => update);
  const styleLabel = interviewerStyleLabel(form.interviewerStyle);
  // A label made up of Latin letters needs a space beside the words around it, while one in
  // Chinese characters doesn't. So "Strict" gives a space and "严格" gives none.
  const space = /^[a-z]+$/i.test(styleLabel) ? ' ' : '';

  return (
    <List className="qv-practice-panel">
      <li className="qv-practice-portrait">
        <span>
          <KoiMascot state="acheng" size={52} />
        </span>
        <div>
          <strong>{t('practice.config.interviewerName')}</strong>
          {t('practice.config.styleLine', {
            styleLabel,
            space,
            type: practiceTypeLabel(form.practiceType),
          })}
        </div>
      </li>
      {mayReadAloud(offer.caps) && (
        <SettingRow title={t('practice.config.readAloud')}>
          {form.voice && (
            <Button
              type="link"
              size="small"
              title={t('practice.config.speechRateToggle')}
              disabled={disabled}
              onClick={() => change({ speechRate: nextSpeechRate(form.speechRate) })}
            >
              {t('practice.config.speechRate', { rate: form.speechRate.toFixed(1) })}
            </Button>
          )}
          <Switch
            aria-label={t('practice.config.readAloud')}
            checked={form.voice}
            disabled={disabled}
            onChange={(voice) => change({ voice })}
          />
        </SettingRow>
      )}
      <PracticeMicTest disabled={disabled} />
      <SettingRow
        title={t('practice.config.defaultTyping')}
        detail={t('practice.config.defaultTypingDesc')}
      >
        <Switch
          aria-label={t('practice.config.defaultTyping')}
          checked={types}
          disabled={disabled}
          onChange={(practiceDefaultTyping) => {
            // This switch writes to the preferences and not through change, so it calls off a
            // start that would come by itself here. Otherwise the practice could begin while the
            // user is still setting things.
            startsByItself.current = false;
            void updatePreferences({ interview: { practiceDefaultTyping } });
          }}
        />
      </SettingRow>
    </List>
  );
}
