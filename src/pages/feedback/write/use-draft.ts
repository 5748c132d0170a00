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
import { type FormName, useKeptForm, useRecalledForm } from '../../frame/session/form-memory';
import { type FeedbackPreset, useFeedbackDrawerStore } from '../drawer-store';
import { limitedText } from '../limited-text';

const KEPT_DRAFT: FormName<FeedbackDraft> = 'feedback';

export type Writing = ReturnType<typeof useDraft>;

type Beginning = Omit<FeedbackPreset, 'pathname' | 'tab'>;

/**
 * What is being written, kept until it is sent. A field is only called faulty once the writer has
 * moved on.
 */
export function useDraft(preset: Beginning) {
  const kept = useRecalledForm(KEPT_DRAFT)?.state;
  const [draft, setDraft] = useState(() => (kept ? withWishes(kept, preset) : newDraft(preset)));
  const settle = useKeptForm(KEPT_DRAFT, holdsWork(draft) ? draft : undefined, {
    outlivesPage: true,
    holdsUnsaved: true,
  });
  const [showErrors, setShowErrors] = useState(false);
  const [touched, setTouched] = useState<Partial<Record<FeedbackDetail, true>>>({});
  const change = (patch: Partial<FeedbackDraft>) => setDraft((last) => ({ ...last, ...patch }));

  return {
    draft,
    change,

    /** The server has what was sent; what was written since then stays. */
    noteSent(sent: FeedbackDraft): void {
      settle((written) => (written === sent ? undefined : written));
      useFeedbackDrawerStore.getState().noteSent();
    },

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

function newDraft(preset: Beginning): FeedbackDraft {
  return {
    type: preset.type,
    content: clipCodePoints(preset.content ?? '', FEEDBACK_CONTENT_MAX),
    screenshots: [],
    contact: '',
    module: preset.module,
    impact: preset.impact ?? 'ANNOYING',
    attachErrorLogs: preset.attachErrorLogs,
    details: {},
  };
}

function holdsWork({ content, screenshots, contact, details }: FeedbackDraft): boolean {
  return [content, contact, ...Object.values(details), ...screenshots].some(Boolean);
}

/** What an opening asks for by itself, such as a report with its log, it still gets. */
function withWishes(draft: FeedbackDraft, preset: Beginning): FeedbackDraft {
  const { type, attachErrorLogs, content, impact } = preset;
  const wishes = {
    ...(type && { type, module: preset.module }),
    ...(attachErrorLogs && { attachErrorLogs }),
    ...(impact && { impact }),
    ...(content && !draft.content && { content: clipCodePoints(content, FEEDBACK_CONTENT_MAX) }),
  };
  // The same draft as long as nothing has changed it: what is being sent can be told from newer words.
  return Object.keys(wishes).length > 0 ? { ...draft, ...wishes } : draft;
}
