/*
 * Offers two rows of chips, for career stage and job category, and saves each pick by itself.
 * `useCareerProfile` shows a pick before the server has it, so the thanks can appear at once and
 * give way to the question again if a save fails. Whether to ask at all is decided once, when the
 * profile has loaded.
 */
import { Button } from 'antd';
import { useState } from 'react';
import {
  CAREER_LABELS,
  CATEGORY_OPTIONS,
  careerAskComplete,
  categoryOf,
  pickCategory,
  pickStage,
  STAGE_OPTIONS,
  shouldShowCareerAsk,
} from '#shared/career/career-profile';
import { t } from '#shared/text/i18n';
import { Card } from '../../frame/widgets/card';
import { Chips } from '../../frame/widgets/chips';
import { Thanks } from './thanks';
import { useCareerProfile } from './use-career-profile';
import './cards.css';

/** Stages, categories or sub-tracks as the options of `Chips`. */
export function careerChoices<Value extends keyof typeof CAREER_LABELS>(values: readonly Value[]) {
  return values.map((value) => ({ value, label: t(CAREER_LABELS[value]) }));
}

/** Asks once what kind of work the user is looking for. */
export function CareerAskCard() {
  const { profile, save, dismiss } = useCareerProfile('report_card');
  // Decided once: the first pick would make the card go away under the pointer.
  const [asks, setAsks] = useState<boolean>();
  // Setting state while rendering is allowed here because it happens once: `undefined` means
  // undecided, and afterwards `asks` is true or false. React renders again at once with the
  // answer.
  if (profile && asks === undefined) setAsks(shouldShowCareerAsk(profile));
  if (!profile || !asks) return null;
  // Worked out anew on each render, unlike `asks`. When a failed save takes a pick back, the
  // profile is incomplete again and the question returns.
  if (careerAskComplete(profile)) return <Thanks>{t('settings.career.askThanks')}</Thanks>;

  function decline(): void {
    // Hides the card first, without waiting for the server. If the request fails, the hook reports
    // it but the card stays away.
    setAsks(false);
    void dismiss();
  }
  return (
    <Card
      className="qv-career-ask"
      title={t('settings.career.askTitle')}
      extra={
        <Button type="link" size="small" onClick={decline}>
          {t('settings.career.askDismiss')}
        </Button>
      }
    >
      <p>{t('settings.career.askDesc')}</p>
      <div className="qv-career-ask-rows">
        <div>
          {t('settings.career.askStage')}
          <Chips
            aria-label={t('settings.career.stage')}
            options={careerChoices(STAGE_OPTIONS)}
            value={profile.careerStage}
            onChange={(stage) => save((current) => pickStage(current, stage))}
            onClear={() => save({ careerStage: null })}
          />
        </div>
        <div>
          {t('settings.career.askTrack')}
          <Chips
            aria-label={t('settings.career.track')}
            options={careerChoices(CATEGORY_OPTIONS)}
            value={categoryOf(profile.roleTrack)}
            onChange={(category) => save((current) => pickCategory(current, category))}
            onClear={() => save({ roleTrack: null })}
          />
        </div>
      </div>
    </Card>
  );
}
