import { useState } from 'react';
import {
  clipCodePoints,
  FEEDBACK_CONTENT_MAX,
  FEEDBACK_DETAIL_LIMITS,
  type FeedbackDetail,
  type FeedbackDraft,
  feedbackContentError,
  feedbackDetailError,
} from '#shared/feedback/draft';
import type { FeedbackPreset } from '../drawer-store';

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
      type: (text: string) => change({ content: clipCodePoints(text, FEEDBACK_CONTENT_MAX) }),
      leave: () => draft.content !== '' && setShowErrors(true),
    },

    detail(name: FeedbackDetail) {
      const value = draft.details[name] ?? '';
      const limit = FEEDBACK_DETAIL_LIMITS[name];
      return {
        value,
        error: showErrors || touched[name] ? feedbackDetailError(name, value) : undefined,
        type: (text: string) =>
          change({ details: { ...draft.details, [name]: clipCodePoints(text, limit) } }),
        leave: () => setTouched({ ...touched, [name]: true }),
      };
    },
  };
}
