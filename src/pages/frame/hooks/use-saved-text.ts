import {
  createContext,
  useContext,
  useEffect,
  useLayoutEffect,
  useState,
  useSyncExternalStore,
} from 'react';
import { type LookAtText, type SaveText, savedTextOf } from '../saved-text';

/** Says whether the drawer around a field is open. While it closes, its fields are still there. */
export const IsDrawerOpen = createContext(true);

interface Saving {
  /** Half of it would mean something else, so it is saved only when its field is left. */
  onlyWhole?: boolean;
}

/**
 * The props of a field that saves its text: in pauses, and when it is left. It follows the stored
 * text only while nobody is in it and it holds nothing unsaved. `name` is that of its subject with
 * one word for the field; the next field of that name takes over what couldn't be saved.
 */
export function useSavedText(
  name: string,
  stored: string | null | undefined,
  look: LookAtText,
  save: SaveText,
  { onlyWhole = false }: Saving = {},
) {
  const [text] = useState(() => savedTextOf(name));
  const draft = useSyncExternalStore(text.follow, () => text.draft);
  useLayoutEffect(() => {
    text.stored = stored ?? '';
    text.look = look;
    text.save = save;
    text.onlyWhole = onlyWhole;
  });

  // A drawer that closes and a page that goes say no word to their fields.
  const isOpen = useContext(IsDrawerOpen);
  useEffect(() => {
    if (!isOpen) return;
    text.tryAgain();
    return () => text.leave();
  }, [isOpen, text]);

  return {
    value: draft?.text ?? stored ?? '',
    onFocus: () => text.enter(),
    onChange: ({ target }: { target: { value: string } }) => text.type(target.value),
    onBlur: () => text.leave(),
  };
}
