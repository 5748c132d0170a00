/*
 * Lays out one permission problem as a card with a picture, texts, steps and buttons.
 * guideCardView decides from the facts what there is to show, and the card only arranges it.
 * Clicks go back to the host, which gets the name of the action and answers with new facts or
 * `busy`. The card has no state of its own; the zoomed picture and the reset panel keep theirs.
 */
import { Button } from 'antd';
import { type GuideCardFacts, guideCardView } from '#shared/permissions/guide-card-view';
import type { GuideAction } from '#shared/permissions/guide-cards';
import { t } from '#shared/text/i18n';
import { Note } from '../../frame/widgets/note';
import { PermissionHelpLink } from '../../frame/widgets/permission-help-link';
import { GuideDemoMedia, SystemPromptMock } from './guide-media';
import { MicResetPanel, type MicResetResult } from './mic-reset-panel';
import './guide.css';

interface PermissionGuideCardProps {
  facts: GuideCardFacts;
  /**
   * Disables the action buttons, but neither the link for a missing entry nor the microphone
   * reset.
   */
  busy: boolean;
  onAction(action: GuideAction): void;
  onShowNotListed(): void;
  onMicReset(): Promise<MicResetResult>;
  onContact(): void;
}

/** Explains a problem step by step. What its buttons do is up to its host. */
export function PermissionGuideCard({
  facts,
  busy,
  onAction,
  onShowNotListed,
  ...reset
}: PermissionGuideCardProps) {
  // Worked out anew on each render, so the card follows its facts at once. What is left in
  // `reset`, onMicReset and onContact, goes on to the reset panel as it is.
  const view = guideCardView(facts);
  // A clip takes precedence over the drawn prompt, and 'missing' counts as a clip, so it leads to
  // the placeholder. Leads, steps and notes use their own text as key and so must not repeat
  // within a list. The help link appears once: beside the actions, or in a row with the microphone
  // reset where that is offered.
  return (
    <section className="qv-guide" aria-label={view.title} data-card={facts.card}>
      {view.clip ? (
        <GuideDemoMedia clip={view.clip} caption={view.title} />
      ) : (
        <SystemPromptMock kind={facts.promptKind} caption={view.title} />
      )}
      <strong>{view.title}</strong>
      {view.description && <p>{view.description}</p>}
      {facts.notDetected && (
        <Note role="status" tone="warning">
          {t('privacy.permGuide.notDetected')}
        </Note>
      )}
      {view.leads.map((lead) => (
        <p key={lead}>{lead}</p>
      ))}
      {view.steps.length > 0 && (
        <ol>
          {view.steps.map(({ text, note, appPath }) => (
            <li key={text}>
              {text}
              {note && <Note>{note}</Note>}
              {appPath && (
                <div className="qv-guide-location">
                  {t('privacy.permGuide.card.screen-not-listed.locationLabel')}
                  <code>{appPath}</code>
                </div>
              )}
            </li>
          ))}
        </ol>
      )}
      {view.offersNotListed && (
        <Button type="link" size="small" className="qv-guide-aside" onClick={onShowNotListed}>
          {t('privacy.permGuide.notListedLink')}
        </Button>
      )}
      {view.notes.map((note) => (
        <Note key={note}>{note}</Note>
      ))}
      <div className="qv-guide-actions">
        {view.actions.map((action) => (
          // The main button stays the same element from card to card, and so keeps the focus.
          <Button
            key={action === view.primaryAction ? 'primary' : action}
            type={action === view.primaryAction ? 'primary' : 'default'}
            disabled={busy}
            onClick={() => onAction(action)}
          >
            {t(`privacy.permGuide.action.${action}`)}
          </Button>
        ))}
        {!view.offersMicReset && <PermissionHelpLink target={view.help} />}
      </div>
      {view.offersMicReset && (
        <div className="qv-guide-actions">
          <MicResetPanel interviewActive={facts.interviewActive} {...reset} />
          <PermissionHelpLink target={view.help} />
        </div>
      )}
    </section>
  );
}
