import { useState } from 'react';
import {
  clipCodePoints,
  FEEDBACK_CONTENT_MAX,
  FEEDBACK_DETAIL_LIMITS,
  type FeedbackDetail,
  type FeedbackDraft,
  feedbackContentError,
  feedbackDetailError,
  feedbackLength,
} from '#shared/feedback/draft';
import type { FeedbackPreset } from '../drawer-store';
import { limitedText } from '../limited-text';

export type Writing = ReturnType<typeof useDraft>;

/** What is being written. A field is only called faulty once the writer has moved on. */
export function useDraft(preset: FeedbackPreset) {
  const [draft, setDraft] = useState<FeedbackDraft>({
    type: preset.type,
    content: clipCodePoints(preset.content ?? '', FEEDBACK_CONTENT_MAX),
    screenshots: [],
    contact: '',
    module: preset.module,
    impact: preset.impact ?? 'ANNOYING',
    attachErrorLogs: preset.attachErrorLogs,
    details: {},
  });
  const [showErrors, setShowErrors] = useState(false);
  const [touched, setTouched] = useState<Partial<Record<FeedbackDetail, true>>>({});
  const change = (patch: Partial<FeedbackDraft>) => setDraft((last) => ({ ...last, ...patch }));

  return {
    draft,
    change,

    content: {
      value: draft.content,
      error: showErrors ? feedbackContentError(draft.content) : undefined,
      typing: limitedText(FEEDBACK_CONTENT_MAX, feedbackLength, (content) => change({ content })),
      leave: () => draft.content !== '' && setShowErrors(true),
    },

    detail(name: FeedbackDetail) {
      const value = draft.details[name] ?? '';
      return {
        value,
        error: showErrors || touched[name] ? feedbackDetailError(name, value) : undefined,
        typing: limitedText(FEEDBACK_DETAIL_LIMITS[name], feedbackLength, (text) =>
          change({ details: { ...draft.details, [name]: text } }),
        ),
        leave: () => setTouched({ ...touched, [name]: true }),
      };
    },
  };
}
