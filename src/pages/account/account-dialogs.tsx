/*
 * Turns the task chosen in the account panel into the dialog that carries it out. The task passes
 * through `useOpening`, whose `subject` picks the dialog, while the task itself decides whether
 * that dialog is open. Binding and a new phone number have dialogs of their own; the other tasks
 * share `Question`, which runs a deed and then calls `onDone`.
 */
import { useState } from 'react';
import type { LoginProvider, UserProfile } from '#shared/api/session';
import { t } from '#shared/text/i18n';
import { useOpening } from '../frame/hooks/use-opening';
import { holdsUnsavedForms } from '../frame/session/kept-forms';
import { ConfirmDialog } from '../frame/widgets/dialog';
import { ProviderDialog } from './providers/provider-dialog';
import { providerLabel } from './providers/provider-ways';
import { RebindPhoneDialog } from './rebind-phone-dialog';
import { shownPhone } from './shown-phone';
import { useAccountChanges } from './use-account-changes';

/** What the account panel asks for, and a dialog then takes over. */
export type AccountTask =
  | { kind: 'change phone' | 'sign out' | 'delete' }
  | { kind: 'bind' | 'unbind'; provider: LoginProvider };

interface AccountDialogsProps {
  user: UserProfile;
  task: AccountTask | null;
  /**
   * Called on cancelling as well as after success. The dialogs shut when the owner then passes
   * `null` as the task.
   */
  onDone(): void;
}

export function AccountDialogs({ user, task, onDone }: AccountDialogsProps) {
  const changes = useAccountChanges();
  const { subject, key } = useOpening(task);
  // Taken from `task`, not from `subject`: when the task is `null` but a subject is still there,
  // its dialog is rendered closed instead of being dropped at once.
  const open = task !== null;
  const phoneMasked = shownPhone(user.phone);
  const question = { open, onDone };

  switch (subject?.kind) {
    case undefined:
      return null;
    case 'change phone':
      return (
        <RebindPhoneDialog
          key={key}
          open={open}
          currentPhone={phoneMasked}
          onRebind={changes.rebindPhone}
          onClose={onDone}
        />
      );
    case 'bind': {
      const onBound = (): void => {
        onDone();
        changes.noteBound(subject.provider);
      };
      // `ProviderDialog` gets no `open` here, so a `null` provider is what tells it to be closed.
      const provider = open ? subject.provider : null;
      return (
        <ProviderDialog provider={provider} purpose={{ mode: 'bind', onBound }} onClose={onDone} />
      );
    }
    case 'unbind': {
      const label = providerLabel(subject.provider);
      const deed = () => changes.unbind(subject.provider);
      return <Question {...question} about="unbind" words={{ label, phoneMasked }} deed={deed} />;
    }
    case 'sign out':
      // A new key mounts `Question` afresh, so it asks again whether unsaved forms would be lost.
      // Under the old key it would keep its earlier answer.
      return <Question key={key} {...question} about="logout" deed={changes.signOut} />;
    case 'delete':
      return <Question {...question} about="delete" deed={() => changes.deleteAccount(user.id)} />;
  }
}

interface QuestionProps {
  open: boolean;
  /**
   * Becomes part of the text keys: `unbind` gives `layout.user.unbindTitle`, `unbindOk` and
   * `unbindContent`.
   */
  about: 'unbind' | 'logout' | 'delete';
  words?: Record<string, string>;
  /**
   * The result is awaited but not looked at, so the dialog also shuts after a deed that reports
   * failure by what it returns.
   */
  deed(): unknown;
  onDone(): void;
}

/** Stays until its deed has ended, whichever way. */
function Question({ open, about, words, deed, onDone }: QuestionProps) {
  const [busy, setBusy] = useState(false);
  // Asked once, on mounting, so the warning neither comes nor goes while the dialog is up.
  const [losesForms] = useState(() => about === 'logout' && holdsUnsavedForms());
  async function confirm(): Promise<void> {
    setBusy(true);
    await deed();
    setBusy(false);
    onDone();
  }
  return (
    <ConfirmDialog
      open={open}
      busy={busy}
      danger={about !== 'logout'}
      title={t(`layout.user.${about}Title`, words)}
      confirmLabel={t(`layout.user.${about}Ok`)}
      onConfirm={confirm}
      onCancel={onDone}
    >
      {t(`layout.user.${about}Content`, words)}
      {losesForms && <p>{t('layout.user.logoutUnsaved')}</p>}
    </ConfirmDialog>
  );
}
