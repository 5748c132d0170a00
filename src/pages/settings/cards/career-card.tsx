import { Button } from 'antd';
import {
  CATEGORY_OPTIONS,
  canClearCareer,
  categoryOf,
  EMPTY_CAREER,
  pickCategory,
  pickStage,
  pickTechSub,
  STAGE_OPTIONS,
  TECH_SUB_OPTIONS,
} from '#shared/career/career-profile';
import { t } from '#shared/text/i18n';
import { Chips } from '../../frame/widgets/chips';
import { List } from '../../frame/widgets/list';
import { Note } from '../../frame/widgets/note';
import { Section } from '../../frame/widgets/page';
import { SettingRow } from '../../frame/widgets/setting-row';
import { careerChoices, useCareerProfile } from '../../practice/index';

export function CareerProfileCard() {
  const { profile, loadFailed, saved, save } = useCareerProfile('settings');
  const { careerStage, roleTrack } = profile ?? EMPTY_CAREER;
  const category = categoryOf(roleTrack);
  const techSubs = (
    <Chips
      aria-label={t('settings.career.techSub')}
      options={careerChoices(TECH_SUB_OPTIONS)}
      value={TECH_SUB_OPTIONS.find((sub) => sub === roleTrack)}
      onChange={(sub) => save((current) => pickTechSub(current, sub))}
      onClear={() => save({ roleTrack: 'TECH' })}
    />
  );
  return (
    <Section
      className="qv-settings-career"
      title={t('settings.career.title')}
      note={t(loadFailed ? 'settings.career.loadFailed' : 'settings.career.desc')}
      actions={
        <>
          <Note role="status" tone="success">
            {saved && t('settings.career.saved')}
          </Note>
          <Button
            size="small"
            disabled={!profile || !canClearCareer(profile)}
            onClick={() => save(EMPTY_CAREER)}
          >
            {t('settings.career.clear')}
          </Button>
        </>
      }
    >
      <List>
        <SettingRow title={t('settings.career.stage')}>
          <Chips
            aria-label={t('settings.career.stage')}
            options={careerChoices(STAGE_OPTIONS)}
            disabled={!profile}
            value={careerStage}
            onChange={(stage) => save((current) => pickStage(current, stage))}
            onClear={() => save({ careerStage: null })}
          />
        </SettingRow>
        <SettingRow title={t('settings.career.track')} below={category === 'TECH' && techSubs}>
          <Chips
            aria-label={t('settings.career.track')}
            options={careerChoices(CATEGORY_OPTIONS)}
            disabled={!profile}
            value={category}
            onChange={(picked) => save((current) => pickCategory(current, picked))}
            onClear={() => save({ roleTrack: null })}
          />
        </SettingRow>
      </List>
    </Section>
  );
}
