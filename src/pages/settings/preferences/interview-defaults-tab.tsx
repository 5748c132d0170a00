import { Select } from 'antd';
import {
  ANSWER_TONE_PRESETS,
  BUSINESS_DEPTH_PRESETS,
  CAMPUS_DEPTH_PRESETS,
  TECH_DEPTH_PRESETS,
} from '#shared/launch/answer-presets';
import { t } from '#shared/text/i18n';
import { List } from '../../frame/widgets/list';
import { Note } from '../../frame/widgets/note';
import { SettingRow } from '../../frame/widgets/setting-row';
import { SwitchRow } from '../rows';
import { usePreferences } from '../use-preferences';

const DEPTH_GROUPS = [
  ['settings.interview.presetTechSocial', TECH_DEPTH_PRESETS],
  ['settings.interview.presetNonTechSocial', BUSINESS_DEPTH_PRESETS],
  ['settings.interview.presetCampus', CAMPUS_DEPTH_PRESETS],
] as const;

/** What a new interview or practice begins with. */
export function InterviewDefaultsTab() {
  const [interview, change] = usePreferences('interview');
  const depths = DEPTH_GROUPS.map(([group, presets]) => ({
    label: t(group),
    options: presets.map(({ key, label, yearsLabel }) => ({
      value: key,
      label: `${label}（${yearsLabel}）`,
    })),
  }));
  return (
    <>
      <List>
        <SettingRow
          title={t('settings.interview.depth')}
          detail={t('settings.interview.depthDesc')}
        >
          <Select
            aria-label={t('settings.interview.depth')}
            options={depths}
            popupMatchSelectWidth={false}
            virtual={false}
            value={interview.defaultAnswerDepth}
            onChange={(defaultAnswerDepth) => change({ defaultAnswerDepth })}
          />
        </SettingRow>
        <SettingRow title={t('settings.interview.tone')} detail={t('settings.interview.toneDesc')}>
          <Select
            aria-label={t('settings.interview.tone')}
            options={ANSWER_TONE_PRESETS.map(({ key, label }) => ({ value: key, label }))}
            virtual={false}
            value={interview.defaultAnswerTone}
            onChange={(defaultAnswerTone) => change({ defaultAnswerTone })}
          />
        </SettingRow>
        <SwitchRow
          title={t('practice.config.defaultTyping')}
          detail={t('practice.config.defaultTypingDesc')}
          value={interview.practiceDefaultTyping === true}
          onChange={(practiceDefaultTyping) => change({ practiceDefaultTyping })}
        />
      </List>
      <Note className="qv-preferences-foot">{t('settings.interview.note')}</Note>
    </>
  );
}
