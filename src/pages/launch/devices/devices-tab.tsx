/*
 * Shows the device settings in one of three forms. The popover gets the bare picker; a page gets
 * the picker with a row below it that opens the help on looking into the camera, and the help
 * takes the place of both until its back button is pressed. The help is plain text, built from
 * runs of text keys.
 */
import { ArrowLeftOutlined, EyeOutlined } from '@ant-design/icons';
import { Button } from 'antd';
import { useState } from 'react';
import { type TextKey, t } from '#shared/text/i18n';
import { Card } from '../../frame/widgets/card';
import { List, ListRow, RowMark } from '../../frame/widgets/list';
import { Note } from '../../frame/widgets/note';
import { AudioDevicePicker, type PickerVariant } from './audio-device-picker';
import './devices.css';

/**
 * The numbers at the end of the keys, as in `need1` to `need3`. `as const` keeps them as literals,
 * so the type checker can hold each built key against `TextKey`.
 */
const THREE = [1, 2, 3] as const;
const FOOTER = ['angle', 'preview', 'privacy', 'rules'] as const;

/** The devices of the settings. On a page it also leads to the help about looking into the camera. */
export function DevicesTab({ variant }: { variant: PickerVariant }) {
  const [showsHelp, setShowsHelp] = useState(false);
  if (variant === 'popover') return <AudioDevicePicker variant="popover" />;
  // Replaces the picker instead of covering it, so the picker unmounts and its capture stops while
  // the help is read. Going back mounts a new one, which lists the devices again.
  if (showsHelp) return <GazeHelpPage onBack={() => setShowsHelp(false)} />;
  return (
    <div className="qv-devices">
      <AudioDevicePicker />
      <List>
        <ListRow
          lead={<RowMark icon={<EyeOutlined />} />}
          title={t('settings.gaze.title')}
          onOpen={() => setShowsHelp(true)}
        />
      </List>
    </div>
  );
}

/**
 * The back button takes the focus on opening, because the row that was clicked is gone from the
 * page and keyboard users would otherwise lose their place.
 */
function GazeHelpPage({ onBack }: { onBack(): void }) {
  return (
    <Card className="qv-gaze">
      <Button
        type="link"
        size="small"
        autoFocus
        icon={<ArrowLeftOutlined aria-hidden />}
        onClick={onBack}
      >
        {t('settings.gaze.back')}
      </Button>
      <h2>{t('settings.gaze.title')}</h2>
      <p>{t('settings.gaze.intro')}</p>

      <h3>{t('settings.gaze.windows.title')}</h3>
      <b>{t('settings.gaze.needTitle')}</b>
      <ul>{items(THREE.map((n) => `settings.gaze.windows.need${n}` as const))}</ul>
      <p>
        <b>{t('settings.gaze.windows.checkTitle')}</b>：{t('settings.gaze.windows.check')}
      </p>
      <p>
        <b>{t('settings.gaze.openTitle')}</b>：{t('settings.gaze.windows.open')}
      </p>
      <Note>{t('settings.gaze.windows.note')}</Note>

      <h3>{t('settings.gaze.nvidia.title')}</h3>
      <b>{t('settings.gaze.needTitle')}</b>
      <ul>{items(THREE.map((n) => `settings.gaze.nvidia.need${n}` as const))}</ul>
      <b>{t('settings.gaze.openTitle')}</b>
      <ol>{items(THREE.map((n) => `settings.gaze.nvidia.step${n}` as const))}</ol>
      <Note>{t('settings.gaze.nvidia.note')}</Note>

      <h3>{t('settings.gaze.mac.title')}</h3>
      <p>{t('settings.gaze.mac.body')}</p>

      <ul className="qv-gaze-footer">
        {items(FOOTER.map((name) => `settings.gaze.footer.${name}` as const))}
      </ul>
    </Card>
  );
}

/**
 * Turns text keys into list entries in the given order. The text key also serves as the React key,
 * so one call must not hold the same key twice.
 */
function items(keys: readonly TextKey[]) {
  return keys.map((key) => <li key={key}>{t(key)}</li>);
}
