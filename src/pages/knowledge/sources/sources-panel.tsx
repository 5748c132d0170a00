/*
 * Shows the excerpts behind one answer revision or one expansion, folded away until the user asks
 * for them. Opening the fold mounts `Sources`, which reads at once and then again on a timer, on
 * focus and on return to the page; closing it unmounts `Sources`, and what was read goes with it.
 * Each read sets one `Reading` state, and the text, the excerpts and the refresh button are drawn
 * from that. A read stores its outcome only while its scope still wants it, so a late reply can't
 * overwrite newer state.
 */
import { Button } from 'antd';
import { type KeyboardEvent, useRef, useState } from 'react';
import { isRefusal } from '#shared/api/failure';
import type { KnowledgeSource, KnowledgeSources } from '#shared/knowledge/answers/sources';
import { type TextKey, t } from '#shared/text/i18n';
import { api } from '../../frame/api/api';
import { useAsyncViewScope } from '../../frame/hooks/use-async-view-scope';
import { PerSignIn } from '../../frame/session/per-sign-in';
import { FoldToggle } from './fold-toggle';
import { useFreshWhileVisible } from './use-fresh-while-visible';

/**
 * The full `Record` makes the type check fail when a status is added to the union without a text
 * here.
 */
const SOURCES_STATUS_TEXT: Record<KnowledgeSources['status'], TextKey> = {
  LEGACY: 'knowledge.sources.noTrace',
  NO_SOURCES: 'knowledge.sources.notUsed',
  AVAILABLE: 'knowledge.sources.provided',
  PARTIAL: 'knowledge.sources.partial',
  UNAVAILABLE: 'knowledge.sources.unavailable',
};

/**
 * Partial on purpose: a status that isn't listed gives undefined, and the panel then draws no
 * retrieval line at all.
 */
const RETRIEVAL_STATUS_TEXT: Partial<Record<string, TextKey>> = {
  NO_MATCH: 'knowledge.sources.noMatch',
  NO_SELECTION: 'knowledge.sources.noneSelected',
  ROUTE_UNAVAILABLE: 'knowledge.sources.searchUnavailable',
  EMPTY: 'knowledge.sources.noDocs',
  DISABLED: 'knowledge.sources.searchOff',
  FAILED: 'knowledge.sources.searchIncomplete',
  CANCELED: 'knowledge.sources.searchCancelled',
  BUDGET_EXCEEDED: 'knowledge.sources.quota',
};

/** One revision of an answer (null for one from before revisions), or one expansion's result. */
type Subject = { interviewId: string } & (
  | { qaId: string; revisionId: string | null }
  | { expansionId: string }
);

/**
 * `away` is set without data. `loading` and `failed` may still carry the data of an earlier read.
 */
interface Reading {
  state: 'away' | 'loading' | 'failed' | 'read';
  /** It stays while it is checked again: somebody may be reading it. */
  data?: KnowledgeSources | undefined;
}

/** The excerpts that the server gave the model for an answer. */
export function KnowledgeSourcesSlot(subject: Subject) {
  // The subject is passed as a string, so renders with equal fields give an equal value although
  // the object is a new one.
  return (
    <PerSignIn subject={JSON.stringify(subject)}>
      <KnowledgeSourcesPanel {...subject} />
    </PerSignIn>
  );
}

function KnowledgeSourcesPanel(subject: Subject) {
  const [isOpen, setOpen] = useState(false);
  const toggle = useRef<HTMLButtonElement>(null);

  // While the fold is closed, Escape passes on to whatever surrounds the panel. While it is open
  // the key stops here, and focus goes back to the toggle, since the focused control may be among
  // those that vanish.
  function closeOnEscape(event: KeyboardEvent): void {
    if (event.key !== 'Escape' || !isOpen) return;
    event.stopPropagation();
    setOpen(false);
    toggle.current?.focus();
  }

  // Mouse presses and releases don't reach React handlers further up; clicks still do.
  return (
    // biome-ignore lint/a11y/noStaticElementInteractions: it only keeps to itself what happens on its controls
    <div
      className="qv-sources"
      onKeyDown={closeOnEscape}
      onMouseDown={(event) => event.stopPropagation()}
      onMouseUp={(event) => event.stopPropagation()}
    >
      <FoldToggle ref={toggle} isOpen={isOpen} onClick={() => setOpen(!isOpen)}>
        {`${t('knowledge.sources.title')} ${t(isOpen ? 'knowledge.collapse' : 'knowledge.expand')}`}
      </FoldToggle>
      {isOpen && <Sources {...subject} />}
    </div>
  );
}

/** A document may be withdrawn at any time: nothing is kept longer than it is looked at. */
function Sources(subject: Subject) {
  const scope = useAsyncViewScope('sources');
  // Starts as `loading` because the first read follows the mount, so the refresh button is
  // disabled from the first drawing.
  const [{ state, data }, setReading] = useState<Reading>({ state: 'loading' });
  const kind = 'expansionId' in subject ? 'expansion' : 'answer';

  async function load(): Promise<void> {
    const stillWanted = scope.begin('sources');
    setReading((shown) => ({ ...shown, state: 'loading' }));
    try {
      const data = await readSources(subject);
      if (stillWanted()) setReading({ state: 'read', data });
    } catch (failure) {
      // A refusal clears the excerpts, as the user may no longer see them. After another failure,
      // such as a cut connection, they stay beside the failure text.
      const isWithdrawn = isRefusal(failure);
      if (stillWanted())
        setReading((shown) => ({ data: isWithdrawn ? undefined : shown.data, state: 'failed' }));
    }
  }
  // Beginning anew when the page is hidden disowns a read still under way; otherwise its reply
  // would put the excerpts back behind the user's back.
  useFreshWhileVisible(load, () => {
    scope.begin('sources');
    setReading({ state: 'away' });
  });

  // Stays falsy without data, without a retrieval status, or with one that has no text.
  const retrievalText = data?.retrievalStatus && RETRIEVAL_STATUS_TEXT[data.retrievalStatus];
  return (
    <section className="qv-sources-box" aria-label={t(`knowledge.sources.${kind}Label`)}>
      <div className="qv-sources-line">
        {t(`knowledge.sources.${kind}Scope`)}
        <Button type="link" size="small" disabled={state === 'loading'} onClick={load}>
          {t('knowledge.sources.refresh')}
        </Button>
      </div>
      <p>{t('knowledge.sources.disclaimer')}</p>
      <p role="status">
        {state === 'loading' && t('knowledge.sources.checking')}
        {state === 'failed' && t('knowledge.sources.checkFailed')}
        {state === 'read' && data && t(SOURCES_STATUS_TEXT[data.status])}
      </p>
      {retrievalText && <p>{t(retrievalText)}</p>}
      {data?.sources.map((source) => (
        <Source key={source.label} {...source} />
      ))}
    </section>
  );
}

/**
 * The key that is present decides the call. A null `revisionId` is handed on as it is.
 */
async function readSources(subject: Subject): Promise<KnowledgeSources> {
  return 'expansionId' in subject
    ? api.getExpansionSources(subject.interviewId, subject.expansionId)
    : api.getAnswerSources(subject.interviewId, subject.qaId, subject.revisionId);
}

function Source({ label, declared, detail }: KnowledgeSource) {
  const citation = t(declared ? 'knowledge.sources.cited' : 'knowledge.sources.notCited');
  // An empty list of pages joins to an empty string, which hides the page note just as a missing
  // `detail` does.
  const pages = detail?.pages.join(t('knowledge.sources.pageSeparator'));
  return (
    <div className="qv-sources-entry">
      <strong>{`${label} · ${detail?.title ?? t('knowledge.sources.sourceUnavailable')}`}</strong>
      <p className="qv-sources-facts">
        <span>{`${t('knowledge.sources.providedPrefix')} ${citation}`}</span>
        {detail && (
          <span>
            {t('knowledge.sources.docVersion', { n: detail.versionNumber })}
            {pages && t('knowledge.sources.pages', { pages })}
          </span>
        )}
      </p>
      {detail ? (
        <blockquote>{detail.excerpt}</blockquote>
      ) : (
        <p>{t('knowledge.sources.unreadable')}</p>
      )}
    </div>
  );
}
