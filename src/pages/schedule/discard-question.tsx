import { type ReactNode, useState } from 'react';
import { useUnsavedForm } from '../frame/before-quit';
import { DiscardQuestion } from '../frame/widgets/discard-question';

interface Guarded {
  open: boolean;
  /** Closing now would lose something. */
  holdsUnsaved: boolean;
  onClose: () => void;
}

/**
 * For a dialog that is filled in. Whatever closes it calls `requestClose`, which asks first if
 * something would be lost; the question belongs among the dialog's children.
 */
export function useDiscardQuestion({ open, holdsUnsaved, onClose }: Guarded): {
  requestClose: () => void;
  question: ReactNode;
} {
  const [isAsking, setAsking] = useState(false);
  useUnsavedForm(open && holdsUnsaved);
  return {
    requestClose: () => (holdsUnsaved ? setAsking(true) : onClose()),
    question: (
      <DiscardQuestion
        open={open && isAsking}
        onConfirm={onClose}
        onCancel={() => setAsking(false)}
      />
    ),
  };
}
