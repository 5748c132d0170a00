/*
 * Shows the facts marked in one document version, a page at a time, and lets the user mark another
 * passage or take a mark back. The list's reading, the revocation and the remembered form share
 * one name, built from the version id. A passage goes from the selection area into `confirming`,
 * which opens the dialog; a save closes both and reads the first page again. A revocation goes
 * through `doubtedId`, whose question must be confirmed before anything is sent, and is followed
 * by a new read too.
 */
import { ReloadOutlined } from '@ant-design/icons';
import { Button } from 'antd';
import { useEffect, useEffectEvent, useRef, useState } from 'react';
import type { ExpectedVersion } from '#shared/knowledge/documents';
import type { PersonalFactSelection } from '#shared/knowledge/excerpt-selection';
import type { BindingStatus, PersonalFact, PersonalFactPage } from '#shared/knowledge/facts';
import type { KnowledgeManagementClient } from '#shared/knowledge/management/client';
import { type TextKey, t } from '#shared/text/i18n';
import { type FormName, useKeptForm, useRecalledForm } from '../../frame/session/form-memory';
import { Tag } from '../../frame/widgets/tag';
import { LossQuestion, Warning } from '../management/parts';
import { useDeed, useFocusAfterWork } from '../management/use-deed';
import { useReading, withNextPage } from '../management/use-reading';
import { recheckSubmissions } from '../recovery/recovery-store';
import { ExcerptSelector } from './excerpt-selector';
import { PersonalFactDialog } from './fact-dialog';
import './facts.css';

/**
 * Typed over the whole status union, so a status added there fails to compile here until it has a
 * text.
 */
const BINDING_TEXTS: Record<BindingStatus, TextKey> = {
  RESUME_REFERENCE: 'knowledge.facts.linked',
  LEGACY_UNTRUSTED: 'knowledge.facts.relinkNeeded',
  UNBOUND: 'knowledge.facts.notLinked',
};

interface PersonalFactsPanelProps {
  client: KnowledgeManagementClient;
  expected: ExpectedVersion;
  /**
   * Null or empty text disables the add button and keeps the selection area away; the list itself
   * doesn't depend on it.
   */
  text: string | null;
  /**
   * False stops only the marking of new passages; facts already listed can still be read and
   * revoked.
   */
  canConfirm: boolean;
}

/** The passages of one version that are the user's own experience, and the way to mark another. */
export function PersonalFactsPanel({
  client,
  expected,
  text,
  canConfirm,
}: PersonalFactsPanelProps) {
  // The version id in the name keeps a passage chosen in one version from being recalled in the
  // panel of another.
  const name: FormName<PersonalFactSelection> = `knowledge-facts:${expected.versionId}`;
  // The recalled excerpt matters on the first render only, as useState ignores its argument later.
  // If there is one, the dialog is open again at once, though the selection area starts closed.
  const [confirming, setConfirming] = useState(useRecalledForm(name)?.state);
  useKeptForm(name, confirming);
  const [isSelecting, setSelecting] = useState(false);
  // The fact whose removal is being asked about; while it is set, the question is shown and
  // nothing has been sent.
  const [doubtedId, setDoubtedId] = useState<string>();
  const facts = useReading<PersonalFactPage>(name);
  const revoking = useDeed(name);
  // Locks the refresh and remove buttons. The add button looks at `revoking.busy` alone, so a
  // passage can be chosen while the list is still loading.
  const isBusy = facts.loading || revoking.busy;
  const refreshFocus = useFocusAfterWork(isBusy);
  // A failed read hides the list, so the warning can't stand beside old cards. As `page` is
  // undefined then, and not an empty page, the text for "no facts" stays away too.
  const page = facts.error ? undefined : facts.value;
  const nextCursor = page?.nextCursor;

  // Without a cursor the result replaces the list by the first page; with one, `extended` puts the
  // new page behind what is shown. show() is called first only when the last read failed.
  function load(cursor?: string): Promise<void> {
    if (facts.error) facts.show();
    return facts.read(
      () => client.listPersonalFacts(expected, cursor),
      cursor ? extended : undefined,
    );
  }
  const open = useEffectEvent(load);
  // The effect event sees the current props without being a dependency, so a re-render starts no
  // read. `void` keeps the promise from being returned, which React would take for a cleanup
  // function.
  useEffect(() => void open(), []);

  // Closes the question first, then sends. Both callbacks read the first page, so the list is
  // taken from the server whichever of them runs, and further pages have to be loaded again.
  function revoke(factId: string): void {
    setDoubtedId(undefined);
    // The confirming button disappears with the question, so the focus needs a new place: the
    // refresh button, which holds this ref.
    refreshFocus.request();
    void revoking.run(
      () => client.revokePersonalFact(factId),
      () => load(),
      () => load(),
    );
  }

  function refresh(): void {
    // The warning prefers the revocation's error to the reading's, so an old one would outlast a
    // successful refresh if it weren't cleared.
    revoking.clearError();
    void load();
  }

  function closeDialog(): void {
    setConfirming(undefined);
    recheckSubmissions();
  }

  return (
    <section
      className="qv-knowledge-stack qv-knowledge-parted"
      aria-label={t('knowledge.facts.title')}
    >
      <div className="qv-knowledge-stack" data-tight>
        <div className="qv-knowledge-line">
          <h3>{t('knowledge.facts.title')}</h3>
          <Button
            ref={refreshFocus.ref}
            data-end
            type="text"
            size="small"
            icon={<ReloadOutlined aria-hidden />}
            disabled={isBusy}
            onClick={refresh}
          >
            {t('knowledge.facts.refresh')}
          </Button>
          <Button
            size="small"
            aria-expanded={isSelecting}
            disabled={!canConfirm || !text || revoking.busy}
            onClick={() => setSelecting(!isSelecting)}
          >
            {t('knowledge.facts.add')}
          </Button>
        </div>
        <p className="qv-knowledge-quiet">{t('knowledge.facts.desc')}</p>
      </div>
      {!canConfirm && <p className="qv-knowledge-quiet">{t('knowledge.facts.currentOnly')}</p>}
      {isSelecting && text && canConfirm && <SelectionArea text={text} onChosen={setConfirming} />}
      <Warning text={revoking.error || facts.error} />
      {page?.facts.length === 0 && !facts.loading && (
        <p className="qv-knowledge-quiet">{t('knowledge.facts.empty')}</p>
      )}
      {page?.facts.map((fact) => (
        <FactCard
          key={fact.id}
          fact={fact}
          disabled={isBusy}
          onRevoke={() => setDoubtedId(fact.id)}
        />
      ))}
      {nextCursor && (
        <Button loading={facts.loading} disabled={revoking.busy} onClick={() => load(nextCursor)}>
          {t('knowledge.facts.loadMore')}
        </Button>
      )}

      {doubtedId && (
        <LossQuestion
          title={t('knowledge.facts.removeTitle')}
          confirmLabel={t('knowledge.facts.remove')}
          cancelLabel={t('knowledge.facts.keep')}
          onConfirm={() => revoke(doubtedId)}
          onCancel={() => setDoubtedId(undefined)}
        >
          {t('knowledge.facts.removeContent')}
        </LossQuestion>
      )}
      {confirming && (
        <PersonalFactDialog
          client={client}
          expected={expected}
          excerpt={confirming}
          onClose={closeDialog}
          onFailed={load}
          onSaved={() => {
            // Closing the dialog also rechecks the submissions. The focus is requested before the
            // read starts, because the dialog that held it is gone.
            closeDialog();
            setSelecting(false);
            refreshFocus.request();
            void load();
          }}
        />
      )}
    </section>
  );
}

/**
 * All but the facts comes from the new page, above all its cursor. If that is empty, the button
 * for more disappears; keeping the old cursor would ask for the same page again.
 */
function extended(next: PersonalFactPage, shown: PersonalFactPage): PersonalFactPage {
  return { ...next, facts: withNextPage(shown.facts, next.facts) };
}

function SelectionArea(props: { text: string; onChosen(excerpt: PersonalFactSelection): void }) {
  // Null until a passage is selected, which keeps the button disabled. It lives here and is lost
  // when the area closes, whereas a passage handed to onChosen lives on in the panel.
  const [selection, setSelection] = useState<PersonalFactSelection | null>(null);
  const area = useRef<HTMLDivElement>(null);
  // It opens below the original text, as a rule out of sight.
  useEffect(() => void area.current?.scrollIntoView({ block: 'nearest' }), []);
  return (
    <div ref={area} className="qv-knowledge-stack qv-excerpt-area" data-tight>
      <strong>{t('knowledge.facts.selectLabel')}</strong>
      <ExcerptSelector text={props.text} onSelect={setSelection} />
      <div className="qv-knowledge-line">
        <p className="qv-knowledge-quiet" role="status">
          {selection
            ? t('knowledge.facts.selectedChars', { n: selection.text.length })
            : t('knowledge.facts.selectHint')}
        </p>
        <Button
          data-end
          type="primary"
          disabled={!selection}
          onClick={() => selection && props.onChosen(selection)}
        >
          {t('knowledge.facts.fillInfo')}
        </Button>
      </div>
    </div>
  );
}

/**
 * A revoked fact stays in the list with a neutral tag and no remove button. An `endedOn` of null
 * reads as "until now": a start on 2024-03-01 without an end gives "2024-03-01 至 今".
 */
function FactCard({
  fact,
  disabled,
  onRevoke,
}: {
  fact: PersonalFact;
  disabled: boolean;
  /**
   * Opens the question in the panel; it doesn't revoke by itself.
   */
  onRevoke(): void;
}) {
  const stands = fact.revokedAt === null;
  return (
    <article className="qv-knowledge-stack qv-knowledge-parted qv-fact" data-tight>
      <div className="qv-knowledge-line">
        <Tag tone={stands ? 'success' : 'neutral'}>
          {t(stands ? 'knowledge.facts.marked' : 'knowledge.cancelled')}
        </Tag>
        <strong>{`${fact.project} · ${fact.role}`}</strong>
        {stands && (
          <Button type="text" size="small" danger disabled={disabled} onClick={onRevoke}>
            {t('knowledge.facts.remove')}
          </Button>
        )}
      </div>
      <p className="qv-knowledge-quiet">
        {`${t('knowledge.facts.from', { date: fact.startedOn })} ${fact.endedOn ?? t('knowledge.facts.now')}`}
      </p>
      <blockquote className="qv-knowledge-quote">{fact.excerpt}</blockquote>
      <p className="qv-knowledge-quiet">{t(BINDING_TEXTS[fact.bindingStatus])}</p>
    </article>
  );
}
