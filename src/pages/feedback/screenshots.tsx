/*
 * Shows the pictures attached to a feedback and lets people add and remove them. The component
 * keeps no list of its own: each change hands a new array to onChange, and the parent passes it
 * back as value. Picking goes through the core's file dialog, inside the run of useRequest, so
 * that a failure to read a picture ends up there.
 */
import { CloseOutlined, PlusOutlined } from '@ant-design/icons';
import { FEEDBACK_MAX_SCREENSHOTS, FEEDBACK_SCREENSHOT_MAX_BYTES } from '#shared/feedback/draft';
import { t } from '#shared/text/i18n';
import { core } from '../frame/bridge';
import type { FieldControlProps } from '../frame/widgets/field';
import { useRequest } from './use-request';
import './feedback.css';

interface ScreenshotsProps extends FieldControlProps {
  /** Data URLs. */
  value: string[];
  onChange(screenshots: string[]): void;
}

export function Screenshots({ value, onChange, ...control }: ScreenshotsProps) {
  const { run } = useRequest('feedback.imageReadFailed');
  const add = () =>
    run(async () => {
      const picked = await pickFeedbackScreenshot();
      if (picked) onChange([...value, picked]);
    });

  // Removal goes by position and not by content, so of two equal pictures only the chosen one
  // goes.
  return (
    <fieldset className="qv-feedback-shots" {...control}>
      {value.map((picture, at) => (
        // biome-ignore lint/suspicious/noArrayIndexKey: the same picture may be there twice
        <div key={at} className="qv-feedback-shot">
          <img src={picture} alt={t('feedback.screenshot', { n: at + 1 })} />
          <button
            type="button"
            aria-label={t('feedback.removeScreenshot', { n: at + 1 })}
            onClick={() => onChange(value.filter((_, other) => other !== at))}
          >
            <CloseOutlined aria-hidden />
          </button>
        </div>
      ))}
      {value.length < FEEDBACK_MAX_SCREENSHOTS && (
        <button
          type="button"
          className="qv-feedback-shot qv-feedback-shot-add"
          aria-label={t('feedback.uploadScreenshot')}
          onClick={add}
        >
          <PlusOutlined aria-hidden />
          {t('feedback.upload')}
        </button>
      )}
    </fieldset>
  );
}

/** Nothing when the dialog was cancelled. Fails with a text that can be shown. */
async function pickFeedbackScreenshot(): Promise<string | undefined> {
  const file = await core().invoke('file:open', {
    filters: [{ name: t('feedback.image'), extensions: ['png', 'jpg', 'jpeg'] }],
    maxSizeBytes: FEEDBACK_SCREENSHOT_MAX_BYTES,
  });
  if (!file) return undefined;
  // The core reports a file it won't take, such as one that is too large, as a value. Throwing it
  // sends it the same way as a failed call.
  if ('error' in file) throw new Error(file.error);
  // Only the name decides: SHOT.JPG gives image/jpeg, and a name without a .jpg or .jpeg ending
  // counts as PNG, the one other kind that the filter lists.
  const type = /\.jpe?g$/i.test(file.fileName) ? 'image/jpeg' : 'image/png';
  return `data:${type};base64,${file.fileBase64}`;
}
