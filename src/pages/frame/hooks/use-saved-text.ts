import { createContext, useContext, useEffect, useRef, useState } from 'react';
import { useLatest } from './use-latest';

/** What stands in the field in place of the stored text. */
interface Draft {
  text: string;
  /** `held` was only entered; `typed` waits to be saved, again after a failure; `sent` is on its way. */
  is: 'held' | 'typed' | 'sent';
}

/** Says whether the drawer around a field is open. While it closes, its fields are still there. */
export const IsDrawerOpen = createContext(true);

/**
 * The props of a field that saves its text when it is left. It follows the stored text only while
 * nobody is in it and it holds nothing unsaved.
 */
export function useSavedText(
  stored: string | null | undefined,
  save: (text: string | null) => Promise<boolean>,
) {
  const [draft, setDraft] = useState<Draft | null>(null);
  const savesRunning = useRef(0);
  const storedText = stored ?? '';

  async function send(text: string): Promise<void> {
    const sent: Draft = { text, is: 'sent' };
    setDraft(sent);
    savesRunning.current += 1;
    const isSaved = await save(text || null);
    savesRunning.current -= 1;
    setDraft((now) => {
      if (now !== sent) return now;
      return isSaved ? null : { text, is: 'typed' };
    });
  }

  function leave(): void {
    // A save that is under way is about to change what is stored.
    const isNews = draft?.is === 'typed' && (draft.text !== storedText || savesRunning.current > 0);
    if (isNews) void send(draft.text);
    else if (draft?.is !== 'sent') setDraft(null);
  }

  // A drawer that closes and a page that goes say no word to their fields. What is refused after
  // that can't be seen any more, and was told: sent again, it would only be told twice.
  const isOpen = useContext(IsDrawerOpen);
  const latestLeave = useLatest(leave);
  useEffect(() => (isOpen ? () => latestLeave()() : undefined), [isOpen, latestLeave]);

  return {
    value: draft?.text ?? storedText,

    onFocus(): void {
      // Should the save that is under way fail, leaving the field tries again.
      setDraft((now) => ({ text: now?.text ?? storedText, is: now ? 'typed' : 'held' }));
    },

    onChange({ target }: { target: { value: string } }): void {
      setDraft({ text: target.value, is: 'typed' });
    },

    onBlur: leave,
  };
}

/** For whatever closes over such fields: Escape leaves none of them, and so would save nothing. */
export function leaveFocusedField(): void {
  if (document.activeElement instanceof HTMLElement) document.activeElement.blur();
}
