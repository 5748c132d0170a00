/*
 * Holds the form in which a feedback is written and sent. The draft hook owns the text, the type
 * fields edit it, and the blockers worked out from it decide whether the button can be pressed.
 * Sending builds a payload from the draft and the environment, and a draft is given up after the
 * server has accepted it. The environment is also spelled out above the foot, so the writer sees
 * what goes along.
 */
import { Button, Checkbox } from 'antd';
import { useId } from 'react';
import {
  buildFeedbackPayload,
  type FeedbackEnv,
  feedbackSubmitBlockers,
  feedbackTypeHasDetails,
  osLabel,
} from '#shared/feedback/draft';
import { pageLabelForPath } from '#shared/feedback/paths';
import { FEEDBACK_TYPE_LABELS } from '#shared/feedback/vocabulary';
import { t } from '#shared/text/i18n';
import { joinPresent } from '#shared/text/join-present';
import { core } from '../../frame/bridge';
import { ActionBlockers } from '../../frame/widgets/action-blockers';
import { Chips } from '../../frame/widgets/chips';
import { Field, Fields } from '../../frame/widgets/field';
import { Note } from '../../frame/widgets/note';
import { choicesOf } from '../choices';
import type { FeedbackPreset } from '../drawer-store';
import { PrivacyLink } from '../privacy-link';
import { useSubmit } from '../use-submit';
import { TYPE_ICONS, TypeFields } from './type-fields';
import { useDraft } from './use-draft';

interface WriteFormProps {
  preset: FeedbackPreset;
  appVersion: string;
  onSubmitted(): void;
}

export function FeedbackWriteForm({ preset, appVersion, onSubmitted }: WriteFormProps) {
  // The preset shapes the draft on mount only. A later preset does not touch the text, though its
  // source and pathname below are read on each render.
  const writing = useDraft(preset);
  const { draft, change } = writing;
  const { type } = draft;
  const { isSubmitting, submit } = useSubmit();
  const blockersId = useId();
  // While sending there are no reasons to list, so the list is emptied; the button is then held by
  // isSubmitting instead.
  const blockers = isSubmitting ? [] : feedbackSubmitBlockers(draft);
  const { platform, osVersion } = core();
  const env = { appVersion, platform, osVersion, source: preset.source, pathname: preset.pathname };

  async function send(): Promise<void> {
    // Without a type nothing is sent. False from submit means a failure or another sending still
    // under way, and the draft then stays as it is.
    if (!type || !(await submit(buildFeedbackPayload({ ...draft, type }, env)))) return;
    onSubmitted();
    // This must be the very draft object of the click, not the copy made for the payload, because
    // noteSent compares by identity. If the writer typed during the sending, the kept draft is a
    // newer object and survives.
    writing.noteSent(draft);
  }

  return (
    <div className="qv-feedback-write">
      <div className="qv-feedback-fields">
        <Fields>
          <Field label={t('feedback.type')}>
            <Chips
              options={choicesOf(FEEDBACK_TYPE_LABELS, TYPE_ICONS)}
              value={type}
              onChange={(chosen) => change({ type: chosen })}
            />
          </Field>
          <TypeFields writing={writing} />
          <div className="qv-feedback-attached">
            <Note>{attachedLine(env)}</Note>
            {!feedbackTypeHasDetails(type) && (
              <Checkbox
                checked={draft.attachErrorLogs}
                onChange={({ target }) => change({ attachErrorLogs: target.checked })}
              >
                {t('feedback.attach.errors')}
              </Checkbox>
            )}
          </div>
        </Fields>
      </div>
      <div className="qv-drawer-foot">
        <ActionBlockers id={blockersId} items={blockers.map((text) => ({ key: text, text }))} />
        <Note>
          {t('feedback.consent.before')}
          <PrivacyLink />
          {t('feedback.consent.after')}
        </Note>
        <Button
          type="primary"
          disabled={blockers.length > 0 || isSubmitting}
          aria-describedby={blockers.length > 0 ? blockersId : undefined}
          onClick={send}
        >
          {t(isSubmitting ? 'feedback.submitting' : 'feedback.submit')}
        </Button>
      </div>
    </div>
  );
}

function attachedLine({ appVersion, platform, osVersion, pathname }: FeedbackEnv): string {
  // An empty version stays an empty string here, so no version label without a number is made. The
  // page named is the one in the preset.
  const parts = [
    appVersion && t('feedback.env.version', { version: appVersion }),
    osLabel(platform, osVersion),
    t('feedback.env.page', { page: t(pageLabelForPath(pathname)) }),
  ];
  return t('feedback.attach.title') + joinPresent(parts);
}
