import {
  BugOutlined,
  FileProtectOutlined,
  MacCommandOutlined,
  SyncOutlined,
} from '@ant-design/icons';
import { Button } from 'antd';
import { type ReactNode, useState } from 'react';
import type { PrivacyKey, PrivacyLevel } from '#shared/privacy/privacy-status';
import { type TextKey, t } from '#shared/text/i18n';
import { onMac } from '../../frame/bridge';
import { useUpdateStore } from '../../frame/stores/update-store';
import { Note } from '../../frame/widgets/note';
import { PermissionHelpLink } from '../../frame/widgets/permission-help-link';
import {
  PermissionCheckDialog,
  PrivacyRow,
  StateRow,
  usePrivacyActions,
  usePrivacyStatus,
} from '../../launch/index';
import { ImproveServiceRow } from './improve-service-row';

interface PrivacySettingsSectionProps {
  onOpenShortcuts(): void;
  onOpenData(): void;
  onOpenAbout(): void;
}

/** All that the application sees, hears and keeps, and where each can be changed. */
export function PrivacySettingsSection(props: PrivacySettingsSectionProps) {
  const { status, refresh } = usePrivacyStatus();
  const handlers = usePrivacyActions(refresh);
  const inInterview = useUpdateStore((store) => store.interviewActive);
  const [isChecking, setChecking] = useState(false);
  if (!status) return <Note role="status">{t('privacy.settings.checking')}</Note>;

  const rows = (...keys: PrivacyKey[]) =>
    keys.map((key) => {
      const item = status.items.find((one) => one.key === key);
      return (
        item && (
          <PrivacyRow key={key} item={item} variant="card" readOnly={inInterview} {...handlers} />
        )
      );
    });

  return (
    <>
      <div className="qv-settings-line">
        <PermissionHelpLink />
        {t(inInterview ? 'privacy.settings.statusOnlyInInterview' : 'privacy.settings.justChecked')}
        <Button type="link" size="small" onClick={refresh}>
          {t('privacy.settings.recheck')}
        </Button>
        {onMac() && (
          <Button size="small" onClick={() => setChecking(true)}>
            {t('privacy.check.entry')}
          </Button>
        )}
      </div>
      <Group title="privacy.settings.groupWindow">
        {rows('contentProtection', 'autoCapture', 'alwaysOnTop')}
      </Group>
      <Group title="privacy.settings.groupAudio">{rows('microphone', 'systemAudio')}</Group>
      <Group title="privacy.settings.groupStartup">
        {rows('autoLaunch')}
        <PrivacyInfoRow
          about="shortcuts"
          icon={<MacCommandOutlined aria-hidden />}
          state="privacy.state.on"
          action={['privacy.settings.change', props.onOpenShortcuts]}
        />
      </Group>
      <Group title="privacy.settings.dataTitle">
        <PrivacyInfoRow
          about="records"
          icon={<FileProtectOutlined aria-hidden />}
          state="privacy.settings.recordsState"
          action={['privacy.settings.manage', props.onOpenData]}
        />
        <PrivacyInfoRow
          about="errorReport"
          icon={<BugOutlined aria-hidden />}
          state="privacy.state.on"
        />
        <ImproveServiceRow />
        <PrivacyInfoRow
          about="update"
          icon={<SyncOutlined aria-hidden />}
          level="off"
          state="privacy.settings.updateState"
          action={['privacy.settings.goSee', props.onOpenAbout]}
        />
      </Group>
      {isChecking && <PermissionCheckDialog onClose={() => setChecking(false)} />}
    </>
  );
}

function Group({ title, children }: { title: TextKey; children: ReactNode }) {
  return (
    <>
      <h3 className="qv-settings-group">{t(title)}</h3>
      <div className="qv-list">{children}</div>
    </>
  );
}

interface PrivacyInfoRowProps {
  about: 'shortcuts' | 'records' | 'errorReport' | 'update';
  icon: ReactNode;
  level?: PrivacyLevel;
  state: TextKey;
  action?: [label: TextKey, run: () => void];
}

/** Something that is always so, or is changed elsewhere. */
function PrivacyInfoRow({ about, icon, level = 'on', state, action }: PrivacyInfoRowProps) {
  return (
    <StateRow
      variant="card"
      icon={icon}
      label={t(`privacy.settings.${about}Title`)}
      level={level}
      stateText={t(state)}
      description={t(`privacy.settings.${about}Desc`)}
      control={
        action && (
          <Button size="small" onClick={action[1]}>
            {t(action[0])}
          </Button>
        )
      }
    />
  );
}
