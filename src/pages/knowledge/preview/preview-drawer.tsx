/*
 * Shows one knowledge document in a drawer, with its versions, its original text and the facts
 * panel. `useDocumentPreview` supplies one `preview` object, which the drawer hands down to its
 * parts, so the version choice, the renaming and the job buttons all work on the same state and
 * share its `busy` flag. What a part does goes back through that object's functions. The intake
 * dialog is mounted only while `editing` is set, and tells the preview on closing whether
 * something was saved.
 */
import { EditOutlined, ReloadOutlined, SwapOutlined } from '@ant-design/icons';
import { Button, Input, Select } from 'antd';
import { type SubmitEvent, useId } from 'react';
import { KNOWLEDGE_TITLE_MAX } from '#shared/knowledge/checks';
import { type IntakeResult, type IntakeVersion, isInUse } from '#shared/knowledge/documents';
import { t } from '#shared/text/i18n';
import { Drawer } from '../../frame/widgets/drawer';
import { PersonalFactsPanel } from '../facts/facts-panel';
import { KnowledgeIntakeDialog } from '../intake/intake-dialog';
import { Waiting, Warning } from '../management/parts';
import { knowledgeVersionLabel } from '../management/texts';
import {
  type DocumentPreview,
  type PreviewSubject,
  useDocumentPreview,
} from './use-document-preview';
import './preview.css';

interface DocumentPreviewDrawerProps extends PreviewSubject {
  /**
   * When false, the document can still be read, but no new version can be started and no facts
   * confirmed.
   */
  allowIntake: boolean;
  onClose(): void;
}

export function DocumentPreviewDrawer(props: DocumentPreviewDrawerProps) {
  const { client, expected, allowIntake, onClose } = props;
  const preview = useDocumentPreview(props);
  const { shown, versionId, busy, editing } = preview;
  // A question and answer pair is edited as text, while any other kind gets a new file. This picks
  // only the icon and label, as both buttons call `startEdit`.
  const isPair = expected.kind === 'QA';

  // The large waiting line appears only before there is a document. On later loads the old text
  // stays, and `VersionHead` shows the waiting beside its heading. The `key` on the facts panel
  // remounts it for another version, so that state kept for one text isn't carried over to the
  // next.
  return (
    <Drawer
      open
      width={620}
      title={shown?.document.title ?? t('knowledge.preview.title')}
      onClose={onClose}
    >
      <div className="qv-knowledge-stack">
        <Warning text={preview.error} />
        <div className="qv-knowledge-line qv-preview-tools">
          <Button
            ref={preview.refreshButton}
            type="text"
            icon={<ReloadOutlined aria-hidden />}
            disabled={busy}
            onClick={preview.refresh}
          >
            {t('knowledge.preview.refresh')}
          </Button>
          <Button
            icon={isPair ? <EditOutlined aria-hidden /> : <SwapOutlined aria-hidden />}
            disabled={busy || !allowIntake}
            onClick={preview.startEdit}
          >
            {t(isPair ? 'knowledge.editQa' : 'knowledge.replaceFile')}
          </Button>
          <VersionSelect preview={preview} />
        </div>
        <OlderVersions preview={preview} />
        {!allowIntake && (
          <p className="qv-knowledge-quiet">{t('knowledge.preview.cannotUpdate')}</p>
        )}
        {busy && !shown && <Waiting label={t('knowledge.preview.loadingDoc')} />}
        {shown && (
          <>
            <section className="qv-knowledge-stack qv-knowledge-parted" data-tight>
              <VersionHead subject={props} preview={preview} shown={shown} />
              <p className="qv-knowledge-quiet">{t('knowledge.preview.originalNote')}</p>
              <OriginalText version={shown.version} />
            </section>
            <PersonalFactsPanel
              key={versionId}
              client={client}
              expected={{ ...expected, versionId }}
              text={shown.version.text}
              canConfirm={allowIntake && isInUse(shown)}
            />
          </>
        )}
      </div>
      {editing && (
        <KnowledgeIntakeDialog
          kind={expected.kind}
          baseId={expected.baseId}
          client={client}
          editing={editing}
          onClose={() => preview.endEdit(false)}
          onSaved={() => preview.endEdit(true)}
          onFailed={() => props.onChanged()}
        />
      )}
    </Drawer>
  );
}

function VersionSelect({ preview }: { preview: DocumentPreview }) {
  const { shown, versionId } = preview;
  const page = preview.versions.value;
  const id = useId();
  // `map` makes a new array, so the `push` below doesn't alter the page held by the preview.
  const options = (page?.versions ?? []).map((version) => ({
    value: version.id,
    label: knowledgeVersionLabel(version, page?.document.currentVersionId ?? null),
  }));
  // The shown version may be missing from the loaded list. If that holds versions 9 to 5 and
  // version 2 is shown, 2 is added at the end, so the select has a label for it and not just a
  // bare id. Once the list contains it, nothing is added, which avoids a duplicate.
  const isListed = options.some(({ value }) => value === versionId);
  if (shown && !isListed) {
    options.push({
      value: versionId,
      label: knowledgeVersionLabel(shown.version, shown.document.currentVersionId),
    });
  }
  // With neither a shown document nor a listed version the value is null, so the placeholder
  // appears. The choice is locked during an edit or a rename, because those drafts belong to the
  // version on display.
  return (
    <>
      <label data-end className="qv-knowledge-quiet" htmlFor={id}>
        {t('knowledge.preview.versions')}
      </label>
      <Select
        id={id}
        placeholder={t('knowledge.preview.loadingVersions')}
        value={shown || isListed ? versionId : null}
        options={options}
        disabled={preview.busy || preview.editing !== undefined || preview.newTitle !== undefined}
        onChange={preview.choose}
      />
    </>
  );
}

function OlderVersions({ preview: { versions, loadVersions } }: { preview: DocumentPreview }) {
  // The number to continue from, taken from the loaded page; without it there is no button for
  // older versions. The reload button in the warning passes no number, so it doesn't continue from
  // here.
  const before = versions.value?.nextBeforeNumber;
  return (
    <>
      <Warning
        text={versions.error}
        action={
          <Button size="small" onClick={() => loadVersions()}>
            {t('knowledge.preview.reloadVersions')}
          </Button>
        }
      />
      {before && (
        <Button
          type="link"
          size="small"
          className="qv-preview-older"
          loading={versions.loading}
          onClick={() => loadVersions(before)}
        >
          {t('knowledge.history.loadOlder')}
        </Button>
      )}
    </>
  );
}

interface VersionHeadProps {
  subject: PreviewSubject;
  preview: DocumentPreview;
  shown: IntakeResult;
}

/**
 * Has two forms: a title field while `newTitle` is defined, otherwise the heading with its
 * buttons. The test is against undefined and not for truth, so clearing the field doesn't end the
 * renaming.
 */
function VersionHead({ subject: { client, expected }, preview, shown }: VersionHeadProps) {
  const { busy, newTitle, setNewTitle, change } = preview;
  const { document, version, jobId } = shown;

  if (newTitle !== undefined) {
    // '  Plan ' is sent as 'Plan', and a title of blanks alone trims to nothing, which disables
    // the save button. The revision is that of the document on display, so the request names the
    // state that the person saw.
    const renamed = { title: newTitle.trim(), expectedRevision: document.revision };
    const save = (event: SubmitEvent): void => {
      // Without this the browser would submit the form itself and reload the page.
      event.preventDefault();
      change(() => client.updateDocument(expected, renamed));
    };
    return (
      <form className="qv-knowledge-line qv-knowledge-naming" onSubmit={save}>
        <Input
          autoFocus
          aria-label={t('knowledge.preview.docName')}
          value={newTitle}
          maxLength={KNOWLEDGE_TITLE_MAX}
          disabled={busy}
          onChange={({ target }) => setNewTitle(target.value)}
        />
        <Button type="primary" loading={busy} disabled={!renamed.title} htmlType="submit">
          {t('knowledge.saveName')}
        </Button>
        <Button type="text" disabled={busy} onClick={() => setNewTitle(undefined)}>
          {t('knowledge.preview.cancelRename')}
        </Button>
      </form>
    );
  }

  // Retry and cancel need a job id and exclude each other by state: FAILED offers a retry, QUEUED
  // and PROCESSING a cancel, and READY neither. Both hand `change` a function, not a running
  // request, so the preview decides when it starts.
  return (
    <div className="qv-knowledge-line">
      <h3>{knowledgeVersionLabel(version, document.currentVersionId)}</h3>
      {busy && <Waiting label={t('knowledge.preview.loadingDoc')} />}
      <Button
        data-end
        type="text"
        size="small"
        icon={<EditOutlined aria-hidden />}
        disabled={busy}
        onClick={() => setNewTitle(document.title)}
      >
        {t('knowledge.preview.rename')}
      </Button>
      {jobId && version.state === 'FAILED' && (
        <Button size="small" disabled={busy} onClick={() => change(() => client.retryJob(jobId))}>
          {t('knowledge.preview.retry')}
        </Button>
      )}
      {jobId && (version.state === 'QUEUED' || version.state === 'PROCESSING') && (
        <Button size="small" disabled={busy} onClick={() => change(() => client.cancelJob(jobId))}>
          {t('knowledge.preview.cancelProcessing')}
        </Button>
      )}
    </div>
  );
}

/**
 * Text comes first, and the pair is used only when there is none. With neither text nor question
 * the note appears, even if there is an answer. React inserts the strings as plain text, so markup
 * in a document shows as characters.
 */
function OriginalText({ version: { text, question, answer } }: { version: IntakeVersion }) {
  if (!text && !question)
    return <p className="qv-knowledge-text">{t('knowledge.preview.noPreview')}</p>;
  return (
    <div className="qv-knowledge-text">
      {text || (
        <>
          <h4>{question}</h4>
          {answer}
        </>
      )}
    </div>
  );
}
