/*
 * Makes sure that a user has agreed to what a practice keeps before one starts. The caller renders
 * consentDialog and awaits ensureConsent, which answers at once if consent is already stored and
 * otherwise waits for the dialog.
 */
import { CheckOutlined } from '@ant-design/icons';
import { hasPracticeConsent, savePracticeConsent } from '#shared/practice/stored';
import { t } from '#shared/text/i18n';
import { useQuestion } from '../../frame/hooks/use-question';
import { ConfirmDialog } from '../../frame/widgets/dialog';

const CONSENT_ITEMS = ['saveText', 'delete', 'ai'] as const;

/** Says once, before a user's first practice, what is kept of it. */
export function usePracticeConsent(userId: string) {
  const { question, ask } = useQuestion<null, true>();

  async function ensureConsent(): Promise<boolean> {
    if (hasPracticeConsent(localStorage, userId)) return true;
    // Cancelling answers with undefined, so nothing is stored and the next start asks again.
    // Consent is kept per user id.
    if (!(await ask(null))) return false;
    savePracticeConsent(localStorage, userId);
    return true;
  }

  const consentDialog = question && (
    <ConfirmDialog
      open
      title={t('practice.states.consentTitle')}
      confirmLabel={t('practice.states.consentOk')}
      onConfirm={() => question.answer(true)}
      onCancel={() => question.answer()}
    >
      <ul className="qv-practice-consent">
        {CONSENT_ITEMS.map((item) => (
          <li key={item}>
            <CheckOutlined aria-hidden />
            {t(`practice.consent.${item}`)}
          </li>
        ))}
      </ul>
    </ConfirmDialog>
  );
  return { ensureConsent, consentDialog };
}
