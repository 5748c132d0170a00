import { type ComponentProps, type ReactNode, useEffect, useState } from 'react';
import { useBlocker } from 'react-router-dom';
import { t } from '#shared/text/i18n';
import { signedInId } from '../hooks/use-signed-in-id';
import { useAuthStore } from '../session/auth-store';
import { ConfirmDialog } from './dialog';

type QuestionProps = ComponentProps<typeof ConfirmDialog>;
type Words = Pick<QuestionProps, 'title' | 'children' | 'confirmLabel' | 'cancelLabel'>;

interface GuardedForm {
  open?: boolean;
  /** Closing now would lose something. */
  holdsUnsaved: boolean;
  /** Another page opens behind the dialog, which stays. */
  outlivesPage?: boolean;
  /** Where the usual ones don't fit. */
  words?: Words;
  onClose: () => void;
}

/**
 * For a dialog that is filled in. Whatever closes it calls `requestClose`, which asks first if
 * something would be lost, as another page does. The questions belong among the dialog's children.
 */
export function useDiscardQuestion(form: GuardedForm): {
  requestClose: () => void;
  questions: ReactNode;
} {
  const { open = true, holdsUnsaved, outlivesPage = false, words, onClose } = form;
  const [isAsking, setAsking] = useState(false);
  return {
    requestClose: () => (holdsUnsaved ? setAsking(true) : onClose()),
    questions: (
      <>
        <DiscardQuestion
          {...words}
          open={open && isAsking}
          onConfirm={onClose}
          onCancel={() => setAsking(false)}
        />
        {!outlivesPage && <LeavingQuestion {...words} holdsUnsaved={open && holdsUnsaved} />}
      </>
    ),
  };
}

/**
 * A reminder or the tray may open another page over the form. Who is signed out under it has to leave
 * in any case.
 */
function LeavingQuestion({ holdsUnsaved, ...words }: Partial<Words> & { holdsUnsaved: boolean }) {
  const { state, proceed, reset } = useBlocker(
    ({ currentLocation: from, nextLocation: to }) =>
      holdsUnsaved && from.pathname !== to.pathname && signedInId(useAuthStore.getState()) !== null,
  );
  // What has been saved meanwhile holds nobody up.
  useEffect(() => {
    if (!holdsUnsaved) proceed?.();
  }, [holdsUnsaved, proceed]);
  return (
    <DiscardQuestion
      {...words}
      open={holdsUnsaved && state === 'blocked'}
      onConfirm={() => proceed?.()}
      onCancel={() => reset?.()}
    />
  );
}

function DiscardQuestion(
  props: Partial<Words> & Pick<QuestionProps, 'open' | 'onConfirm' | 'onCancel'>,
) {
  return (
    <ConfirmDialog
      danger
      focusCancel
      title={t('common.discard.title')}
      confirmLabel={t('common.discard.confirm')}
      cancelLabel={t('common.discard.keepTyping')}
      {...props}
    >
      {props.children ?? t('common.discard.content')}
    </ConfirmDialog>
  );
}
