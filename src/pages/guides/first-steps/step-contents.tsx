/*
 * Renders the middle part of each of the first steps: the welcome, the microphone, the résumé and
 * the position to practise for. Each content takes what it needs from the shared Onboarding object
 * and sends changes back through deeds, uploadFile or setPosition. Only ResumeStep has state of
 * its own, for a file held over the drop area and for a refused drop. Moving on to the next step
 * is left to the page and its main button.
 */
import {
  AudioOutlined,
  CheckCircleFilled,
  CommentOutlined,
  FileTextOutlined,
  LoadingOutlined,
  UploadOutlined,
} from '@ant-design/icons';
import { Input } from 'antd';
import { type DragEvent, type ReactNode, useState } from 'react';
import { isResumeDropOk, resumeAcceptsImages } from '#shared/resumes/formats';
import { POSITION_MAX } from '#shared/resumes/resume';
import { t } from '#shared/text/i18n';
import { Banner } from '../../frame/widgets/banner';
import { Card } from '../../frame/widgets/card';
import { Field, FieldError } from '../../frame/widgets/field';
import { RowMark } from '../../frame/widgets/list';
import { Note } from '../../frame/widgets/note';
import { PermissionHelpLink } from '../../frame/widgets/permission-help-link';
import { Tag } from '../../frame/widgets/tag';
import { useGuideEnv } from '../guide-env';
import type { Onboarding } from './use-onboarding';

export function WelcomeStep({ formats }: Onboarding) {
  // The suffix picks the wording that mentions images: the key becomes welcomeResumeDescImage or
  // stays welcomeResumeDesc. ResumeStep does the same with its own keys, so each of these texts
  // needs both forms.
  const images = resumeAcceptsImages(formats) ? 'Image' : '';
  return (
    <>
      <ThingCard
        icon={<FileTextOutlined />}
        title={t('onboarding.v3.welcomeResumeTitle')}
        text={t(`onboarding.v3.welcomeResumeDesc${images}`)}
      />
      <ThingCard
        icon={<CommentOutlined />}
        title={t('onboarding.v3.welcomePracticeTitle')}
        text={t('onboarding.v3.welcomePracticeDesc')}
      />
      <Note>{t('onboarding.v3.welcomeLiveNote')}</Note>
    </>
  );
}

/**
 * Draws from the action that is still possible, not from the raw permission status. Both
 * open-settings and blocked bring the warning, but only open-settings offers the link to the
 * settings. The tick appears at done, and the help link goes away then.
 */
export function MicStep({ mic, deeds }: Onboarding) {
  const { isMac } = useGuideEnv();
  return (
    <>
      <ThingCard
        icon={<AudioOutlined />}
        title={t('onboarding.v3.micCardTitle')}
        text={t(isMac ? 'onboarding.v3.micCardDesc' : 'onboarding.v3.micCardDescWin')}
      >
        {mic === 'done' && (
          <CheckCircleFilled
            className="qv-onboarding-granted"
            aria-label={t('onboarding.completed')}
          />
        )}
      </ThingCard>
      {(mic === 'open-settings' || mic === 'blocked') && (
        <Banner tone="warning">
          {t('onboarding.v3.micDeniedNote')}
          {mic === 'open-settings' && (
            <button type="button" className="qv-text-button" onClick={deeds.openMicSettings}>
              {t('onboarding.v3.goSystemSettings')}
            </button>
          )}
        </Banner>
      )}
      <Note>{t('privacy.onboarding.dataNote')}</Note>
      {mic !== 'done' && <PermissionHelpLink />}
    </>
  );
}

/**
 * A résumé comes in by a click, which goes through deeds.upload, or by a drop, which goes through
 * uploadFile. Both are counted alike in useOnboarding, so either one can end the step.
 */
export function ResumeStep({ formats, uploading, uploadFile, deeds }: Onboarding) {
  const [isOver, setOver] = useState(false);
  const [isRefused, setRefused] = useState(false);
  const images = resumeAcceptsImages(formats) ? 'Image' : '';

  function onDrop(event: DragEvent): void {
    // Must come before the check for a running upload: a file dropped meanwhile is ignored, but
    // the browser would otherwise still open it.
    event.preventDefault();
    setOver(false);
    if (uploading) return;
    // Files and items are both read right here, because the browser empties the drag data once the
    // event has been handled.
    const files = [...event.dataTransfer.files];
    // A dropped folder also appears among the files, under a plain name, and only its entry gives
    // it away. Items that aren't files have no entry, hence the optional access.
    const hasDirectory = [...event.dataTransfer.items].some(
      (item) => item.webkitGetAsEntry()?.isDirectory,
    );
    const isOk = isResumeDropOk({ names: files.map(({ name }) => name), hasDirectory }, formats);
    // Set on each judged drop, so a good file also clears the error left by an earlier one.
    setRefused(!isOk);
    // One file is sent, the first; whether a drop of several passes at all is up to
    // isResumeDropOk.
    if (isOk && files[0]) void uploadFile(files[0]);
  }

  return (
    <>
      <button
        type="button"
        className="qv-onboarding-drop"
        data-over={isOver}
        // One that is really disabled would hear of no drop, and the window would open the file.
        aria-disabled={uploading}
        onClick={() => {
          setRefused(false);
          deeds.upload();
        }}
        onDragOver={(event) => {
          // Without this the browser refuses the element as a target, and onDrop would not be
          // called.
          event.preventDefault();
          setOver(true);
        }}
        onDragLeave={() => setOver(false)}
        onDrop={onDrop}
      >
        <RowMark size={44} icon={uploading ? <LoadingOutlined /> : <UploadOutlined />} />
        <strong>{t('onboarding.v3.dropTitle')}</strong>
        <span>{t(`onboarding.v3.dropFormats${images}`)}</span>
      </button>
      {isRefused && <FieldError>{t(`onboarding.v3.dropTypeError${images}`)}</FieldError>}
      <Note>{t('onboarding.v3.resumeNote')}</Note>
    </>
  );
}

/**
 * The field shows the position from the résumé until something is typed, and the note under it
 * goes as soon as the two differ. The limit on length holds for typing; it doesn't shorten a value
 * set by code.
 */
export function PracticeStep({
  position,
  isPositionFromResume,
  setPosition,
  noResume,
}: Onboarding) {
  return (
    <>
      <Field
        label={t('onboarding.v3.positionLabel')}
        note={isPositionFromResume && t('onboarding.v3.positionFromResume')}
      >
        <Input
          value={position}
          maxLength={POSITION_MAX}
          placeholder={t('practice.config.positionPlaceholder')}
          onChange={({ target }) => setPosition(target.value)}
        />
      </Field>
      <div className="qv-onboarding-tags">
        <Tag>{t('onboarding.v3.chipQuestions')}</Tag>
        <Tag>{t('onboarding.v3.chipMinutes')}</Tag>
      </div>
      <Note>
        {t(noResume ? 'home.checklist.suggestUpload' : 'onboarding.v3.practiceTypingNote')}
      </Note>
    </>
  );
}

/**
 * The children come after the text, at the end of the card; MicStep puts its tick there.
 */
function ThingCard(props: { icon: ReactNode; title: string; text: string; children?: ReactNode }) {
  return (
    <Card className="qv-onboarding-thing">
      <RowMark size={44} icon={props.icon} />
      <div>
        <strong>{props.title}</strong>
        <span>{props.text}</span>
      </div>
      {props.children}
    </Card>
  );
}
