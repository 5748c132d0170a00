import { App, Button, Switch } from 'antd';
import { Fragment, useState } from 'react';
import { useNavigate } from 'react-router-dom';
import { guideStatus, isRetired } from '#shared/guides/engine';
import { clearOnboardingReminder } from '#shared/guides/onboarding-reminder';
import { markDontRemind, markReenabled } from '#shared/guides/record';
import {
  GUIDE_GROUP_LABELS,
  GUIDE_IDS,
  GUIDE_REGISTRY,
  type GuideDefinition,
  type GuideId,
} from '#shared/guides/registry';
import { resetGuideProgressForUser } from '#shared/guides/store';
import { t } from '#shared/text/i18n';
import { pageClock } from '../../frame/time/page-clock';
import { Banner } from '../../frame/widgets/banner';
import { ConfirmDialog } from '../../frame/widgets/dialog';
import { List } from '../../frame/widgets/list';
import { Note } from '../../frame/widgets/note';
import { SettingRow } from '../../frame/widgets/setting-row';
import { useGuideEnv, useManualPreview } from '../../guides/index';
import { SwitchRow } from '../rows';
import { usePreferences } from '../use-preferences';

/** Which guides may come up by themselves, and the way to see each now. */
export function GuideCentre() {
  const env = useGuideEnv();
  const navigate = useNavigate();
  const preview = useManualPreview();
  const [{ preflightCheck }, change] = usePreferences('interview');
  const guides = GUIDE_REGISTRY.filter((guide) => !isRetired(guide, env.appVersion));
  const groups = [...new Set(guides.map(({ group }) => group))];

  function view(id: GuideId): void {
    env.events.push('guide_center_action', { action: 'view_now' });
    if (id === GUIDE_IDS.setup) navigate('/onboarding?manual=1');
    else preview.open(id === GUIDE_IDS.floatingLive ? t('guide.preview.desc') : undefined);
  }

  return (
    <>
      {env.settings.pausedAll && <Banner>{t('settings.guide.pausedHint')}</Banner>}
      <List>
        <SwitchRow
          title={t('settings.guide.preflightTitle')}
          detail={t('settings.guide.preflightDesc')}
          value={preflightCheck !== false}
          onChange={(on) => change({ preflightCheck: on })}
        />
      </List>
      {groups.map((group) => (
        <Fragment key={group}>
          <h3 className="qv-settings-group">{t(GUIDE_GROUP_LABELS[group])}</h3>
          <List>
            {guides
              .filter((guide) => guide.group === group)
              .map((guide) => (
                <GuideRow key={guide.id} guide={guide} onView={() => view(guide.id)} />
              ))}
          </List>
          {group === 'floating' && <Note>{t('settings.guide.floatingNote')}</Note>}
        </Fragment>
      ))}
      <AllGuides guides={guides} />
      {preview.dialog}
    </>
  );
}

function GuideRow({ guide, onView }: { guide: GuideDefinition; onView(): void }) {
  const env = useGuideEnv();
  const record = env.readRecord(guide.id);

  function setReminding(on: boolean): void {
    env.writeRecord(guide.id, on ? markReenabled(record) : markDontRemind(record, pageClock.now()));
    env.events.push(on ? 'guide_reenabled' : 'guide_dont_remind', {
      guideId: guide.id,
      from: 'settings',
    });
  }

  return (
    <SettingRow
      aria-label={t(guide.label)}
      title={t(guide.label)}
      detail={guideStatus(guide, record).label}
    >
      {/* The floating window's own guide never comes by itself. */}
      {guide.surface === 'main' && (
        <>
          <span aria-hidden>{t('settings.guide.autoRemind')}</span>
          <Switch
            size="small"
            aria-label={t('settings.guide.autoRemind')}
            checked={!record.dontRemind}
            onChange={setReminding}
          />
        </>
      )}
      <Button size="small" onClick={onView}>
        {t('settings.guide.viewNow')}
      </Button>
    </SettingRow>
  );
}

function AllGuides({ guides }: { guides: readonly GuideDefinition[] }) {
  const { message } = App.useApp();
  const env = useGuideEnv();
  const [asked, setAsked] = useState<'pause' | 'reset'>();

  function resume(): void {
    for (const { id } of guides) env.writeRecord(id, markReenabled(env.readRecord(id)));
    env.setPausedAll(false);
    env.events.push('guide_center_action', { action: 'resume_all' });
    message.success(t('settings.guide.allReenabled'));
  }

  function pause(): void {
    env.setPausedAll(true);
    env.events.push('guide_center_action', { action: 'pause_all' });
  }

  function reset(): void {
    resetGuideProgressForUser(env.storage, env.userId);
    clearOnboardingReminder(env.storage, env.userId);
    env.bump();
    env.events.push('guide_center_action', { action: 'reset_all' });
    message.success(t('settings.guide.resetDone'));
  }

  const question = (about: 'pause' | 'reset', deed: () => void) => (
    <ConfirmDialog
      open={asked === about}
      title={t(`settings.guide.${about}Title`)}
      confirmLabel={t(`settings.guide.${about}Ok`)}
      onCancel={() => setAsked(undefined)}
      onConfirm={() => {
        setAsked(undefined);
        deed();
      }}
    >
      {t(`settings.guide.${about}Content`)}
    </ConfirmDialog>
  );

  return (
    <div className="qv-settings-line">
      <Button onClick={resume}>{t('settings.guide.reenableAll')}</Button>
      <Button onClick={() => setAsked('pause')}>{t('settings.guide.pauseAll')}</Button>
      <Button onClick={() => setAsked('reset')}>{t('settings.guide.reset')}</Button>
      {question('pause', pause)}
      {question('reset', reset)}
    </div>
  );
}
