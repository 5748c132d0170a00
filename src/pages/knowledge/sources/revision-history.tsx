/*
 * Shows a stored answer with its sources and lets the user switch to other saved revisions.
 * `useRevisionHistory` holds the state: the list loaded so far, the version shown, and the
 * progress of listing and of choosing, which are tracked apart. The list is fetched only when the
 * fold is first opened. While a chosen version loads, the answer and its sources give way to a
 * status line, so the old text isn't taken for the new choice.
 */
import { Button, Select } from 'antd';
import { useState } from 'react';
import { t } from '#shared/text/i18n';
import { PerSignIn } from '../../frame/session/per-sign-in';
import { AnswerText } from './answer-text';
import { FoldToggle } from './fold-toggle';
import { answerSourceTitlesLoader } from './references';
import { KnowledgeSourcesSlot } from './sources-panel';
import { type AnswerVersion, useRevisionHistory } from './use-revision-history';

/** With the version that the page shows on entry. */
interface RevisionHistoryProps extends AnswerVersion {
  interviewId: string;
  qaId: string;
}

/** A stored answer with its sources, and its earlier versions to look at. */
export function AnswerRevisionHistorySlot(props: RevisionHistoryProps) {
  // The subject names the interview and the question but not the revision, so a new entry revision
  // for the same question leaves it unchanged.
  return (
    <PerSignIn subject={`${props.interviewId}:${props.qaId}`}>
      <AnswerRevisionHistory {...props} />
    </PerSignIn>
  );
}

/**
 * `entry` is what remains of the props, the version shown on entry. Its question is compared with
 * the shown one, and the question is printed only where they differ. The answer is keyed by
 * revision, so the opened quotations and loaded titles of one version don't carry over to the
 * next.
 */
function AnswerRevisionHistory({ interviewId, qaId, ...entry }: RevisionHistoryProps) {
  const history = useRevisionHistory(interviewId, qaId, entry);
  const { list, listing, shown, choosing, currentId } = history;
  const [isOpen, setOpen] = useState(false);

  function toggle(): void {
    setOpen(!isOpen);
    // `isOpen` still has its value from before the click, so this is the opening case. A list
    // already loaded is kept, and a request under way isn't doubled. After a failed first load,
    // closing and opening the fold tries again.
    if (!isOpen && !list && listing !== 'loading') void history.loadPage();
  }

  return (
    <div className="qv-revisions">
      {entry.revisionId && (
        <FoldToggle isOpen={isOpen} onClick={toggle}>
          {`${t('knowledge.history.title')} ${t(isOpen ? 'knowledge.collapse' : 'knowledge.view')}`}
        </FoldToggle>
      )}
      {isOpen && <RevisionPicker {...history} />}
      <p role="status">
        {choosing === 'loading' && t('knowledge.history.loadingSelected')}
        {choosing === 'failed' && t('knowledge.history.selectedFailed')}
      </p>
      {choosing !== 'loading' && (
        <>
          {isOpen && (
            <p>
              {t('knowledge.history.viewing')}
              {shown.number === undefined
                ? t('knowledge.history.entryVersion')
                : t('knowledge.history.versionLabel', { n: shown.number })}
              {shown.revisionId !== currentId && t('knowledge.history.historical')}
            </p>
          )}
          {shown.question !== entry.question && (
            <p>{`${t('knowledge.history.question')}${shown.question}`}</p>
          )}
          <AnswerText
            key={shown.revisionId}
            text={shown.answer}
            loadTitles={answerSourceTitlesLoader(interviewId, qaId, shown.revisionId)}
          />
          <KnowledgeSourcesSlot
            interviewId={interviewId}
            qaId={qaId}
            revisionId={shown.revisionId}
          />
        </>
      )}
    </div>
  );
}

function RevisionPicker(history: ReturnType<typeof useRevisionHistory>) {
  const { list, listing, shown, choosing, currentId, loadPage, show } = history;
  // Until the first page arrives, the picker works with no revisions and no older page to load.
  const { revisions = [], nextBeforeRevision = null } = list ?? {};
  const isLoading = listing === 'loading';
  const value = shown.revisionId ?? '';
  // The number and the time of saving identify a revision to the user, and the current one is
  // marked by its id, not by its place in the list.
  const options = revisions.map(({ id, revisionNumber, createdAt }) => {
    const version = t('knowledge.history.version', { n: revisionNumber });
    const current = id === currentId ? t('knowledge.history.currentSaved') : '';
    return {
      value: id,
      label: `${version}${current} · ${new Date(createdAt).toLocaleString('zh-CN')}`,
    };
  });
  // The select needs an option for its value. If revisions 9, 8 and 7 are loaded while 3 is shown,
  // an entry for 3 is put on top, labeled as not loaded. The same happens before the first page
  // arrives, but the select then stays disabled because it counts `revisions`, not `options`.
  if (!revisions.some(({ id }) => id === value))
    options.unshift({ value, label: t('knowledge.history.currentNotLoaded') });

  return (
    <section className="qv-sources-box" aria-label={t('knowledge.history.listLabel')}>
      <p>{t('knowledge.history.viewOnly')}</p>
      <div className="qv-revisions-controls">
        <Select
          aria-label={t('knowledge.history.selectLabel')}
          disabled={choosing === 'loading' || revisions.length === 0}
          options={options}
          value={value}
          onChange={show}
        />
        <Button type="link" disabled={isLoading} onClick={() => loadPage()}>
          {t('knowledge.history.refresh')}
        </Button>
        {nextBeforeRevision !== null && (
          <Button type="link" disabled={isLoading} onClick={() => loadPage(nextBeforeRevision)}>
            {t('knowledge.history.loadOlder')}
          </Button>
        )}
      </div>
      <p role="status">
        {isLoading && t('knowledge.history.loading')}
        {listing === 'failed' && t('knowledge.history.loadFailed')}
        {listing === 'idle' && revisions.length === 0 && t('knowledge.history.empty')}
      </p>
    </section>
  );
}
