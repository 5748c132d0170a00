/*
 * Shows the knowledge page of the signed-in user: a toolbar with the choice of base, the documents
 * of that base, a recovery panel and at most one overlay. What the server said lives in
 * useWorkspace, and the parts below get that object whole; the page itself holds just the overlay.
 * Buttons set the overlay, and the dialogs report back through callbacks that close it and have
 * the lists read again. The selected base and the overlay are remembered under KEPT_PAGE, so both
 * can come back when the page is mounted anew.
 */
import { InfoCircleFilled, PlusOutlined, ReloadOutlined } from '@ant-design/icons';
import { Button, Select, Tooltip } from 'antd';
import { useState } from 'react';
import type { ExpectedVersion } from '#shared/knowledge/documents';
import { t } from '#shared/text/i18n';
import { useAuthStore } from '../../frame/session/auth-store';
import {
  type FormName,
  useKeptForm,
  useRecalledForm,
  useSessionKey,
} from '../../frame/session/form-memory';
import { type ActionBlocker, ActionBlockers } from '../../frame/widgets/action-blockers';
import { Banner } from '../../frame/widgets/banner';
import { Card } from '../../frame/widgets/card';
import { EmptyView } from '../../frame/widgets/empty-view';
import { Page, PageHeader } from '../../frame/widgets/page';
import { type IntakeKind, KnowledgeIntakeDialog } from '../intake/intake-dialog';
import { Waiting, Warning } from '../management/parts';
import { DocumentPreviewDrawer } from '../preview/preview-drawer';
import { KnowledgeRecoveryPanel } from '../recovery/recovery-panel';
import { recheckSubmissions } from '../recovery/recovery-store';
import { DocumentArea } from './document-area';
import { ManageDialog } from './manage-dialog';
import { useWorkspace, type Workspace } from './use-workspace';
import './workspace.css';

/** What lies over the page. */
type Overlay =
  | { kind: 'intake'; intake: IntakeKind; baseId: string }
  | { kind: 'preview'; target: ExpectedVersion }
  | { kind: 'manage'; baseId: string; name: string };

/**
 * The overlay is kept with its own ids and the typed name, not with whole records, so that what is
 * drawn after a return comes from freshly read lists.
 */
const KEPT_PAGE: FormName<{ baseId: string | undefined; overlay: Overlay | undefined }> =
  'knowledge-page';

export function KnowledgeRoute() {
  // Gives a falsy value without a token as well as without a user, and then nothing is drawn.
  const ownerId = useAuthStore(({ user, token }) => token && user?.id);
  const viewKey = useSessionKey();
  // The session key is the React key too: when it changes, the page is mounted anew, and no state,
  // client or overlay of the session before is carried over.
  return ownerId ? <KnowledgePage key={viewKey} ownerId={ownerId} viewKey={viewKey} /> : null;
}

function KnowledgePage({ ownerId, viewKey }: { ownerId: string; viewKey: string }) {
  // This matters on the first render: useState takes the recalled overlay as its initial value and
  // ignores it later.
  const recalled = useRecalledForm(KEPT_PAGE)?.state;
  const workspace = useWorkspace(ownerId, viewKey, recalled?.baseId);
  const { client, caps, base, basesLoading, canIntake, refreshAll } = workspace;
  const [overlay, setOverlay] = useState(recalled?.overlay);
  // Until the bases are read, base is undefined. Without the fallback to the recalled id, that
  // first render would overwrite the remembered base with nothing.
  useKeptForm(KEPT_PAGE, { baseId: base?.id ?? recalled?.baseId, overlay });

  const close = (): void => setOverlay(undefined);
  // The empty id stands for "no base" and occurs when the first base is being made from
  // WithoutBase. QA and FILE need a selected base, as their buttons are disabled without one.
  const openIntake = (intake: IntakeKind): void =>
    setOverlay({ kind: 'intake', intake, baseId: base?.id ?? '' });
  // Without a base this sets undefined, which closes whatever is open rather than opening an empty
  // dialog.
  const openManage = (): void =>
    setOverlay(base && { kind: 'manage', baseId: base.id, name: base.name });
  const refreshLabel = t('knowledge.page.refresh');

  return (
    <Page>
      <PageHeader
        title={t('knowledge.page.title')}
        status={t('knowledge.page.desc')}
        actions={
          <Tooltip title={refreshLabel}>
            <Button
              type="text"
              aria-label={refreshLabel}
              icon={<ReloadOutlined aria-hidden />}
              disabled={!client || basesLoading || workspace.documents.loading}
              onClick={() => refreshAll()}
            />
          </Tooltip>
        }
      />
      {(caps || !client) && <Warning text={workspace.error} />}
      <Toolbar workspace={workspace} onIntake={openIntake} onManage={openManage} />
      <div className="qv-knowledge-quiet qv-knowledge-standing">
        <InfoCircleFilled aria-hidden />
        <strong>{t('knowledge.page.ownerNote')}</strong>
        <span>{t('knowledge.page.referenceNote')}</span>
      </div>
      {caps?.acceptNewData === false && (
        <Banner tone="warning">{t('knowledge.page.intakeClosed')}</Banner>
      )}

      {base ? (
        <DocumentArea
          key={base.id}
          workspace={workspace}
          onManage={openManage}
          onPreview={(target) => setOverlay({ kind: 'preview', target })}
        />
      ) : (
        <WithoutBase workspace={workspace} onCreate={() => openIntake('BASE')} />
      )}
      <KnowledgeRecoveryPanel ownerId={ownerId} onRefresh={refreshAll} />

      {client && overlay?.kind === 'intake' && (
        <KnowledgeIntakeDialog
          kind={overlay.intake}
          baseId={overlay.baseId}
          client={client}
          onClose={() => {
            close();
            recheckSubmissions();
          }}
          onFailed={() => refreshAll()}
          onSaved={(baseId) => {
            // The saved base is passed on as the preferred one, so a base that was just made
            // becomes the selected one as soon as the new list contains it. Closing the dialog
            // without saving leaves the lists alone and has just the submissions checked again.
            close();
            refreshAll(baseId);
            recheckSubmissions();
          }}
        />
      )}
      {client && overlay?.kind === 'preview' && (
        <DocumentPreviewDrawer
          client={client}
          expected={overlay.target}
          allowIntake={canIntake && base?.enabled === true}
          onClose={close}
          onChanged={refreshAll}
        />
      )}
      {base && overlay?.kind === 'manage' && overlay.baseId === base.id && (
        <ManageDialog
          workspace={workspace}
          base={base}
          name={overlay.name}
          onName={(name) => setOverlay({ ...overlay, name })}
          onClose={close}
        />
      )}
    </Page>
  );
}

interface ToolbarProps {
  workspace: Workspace;
  onIntake(kind: IntakeKind): void;
  onManage(): void;
}

/**
 * Draws the choice of base and the three ways to add something, and explains below them why some
 * are blocked.
 */
function Toolbar({ workspace, onIntake, onManage }: ToolbarProps) {
  const { caps, bases, base, canIntake } = workspace;
  // Before the capabilities are known the limit is 0 and there are no bases, so 0 >= 0 makes
  // isFull true. The blocker that this adds isn't seen, because canIntake is false at that time
  // and hides the whole list.
  const baseLimit = caps?.limits.bases ?? 0;
  const isFull = bases.length >= baseLimit;
  // A new base needs room below the limit, but documents don't: with 5 bases of 5, uploads to an
  // enabled base still work while the button for a new base is disabled.
  const takesDocuments = canIntake && base?.enabled;

  const blockers: ActionBlocker[] = [];
  if (isFull)
    blockers.push({ key: 'baseLimit', text: t('knowledge.blockers.baseLimit', { n: baseLimit }) });
  // Compared with false on purpose: with no base selected the value is undefined, and there is
  // nothing to enable.
  if (base?.enabled === false) {
    const actions = [{ label: t('knowledge.blockers.enableBase'), onClick: onManage }];
    blockers.push({ key: 'baseDisabled', text: t('knowledge.blockers.baseDisabled'), actions });
  }

  return (
    <>
      <div className="qv-knowledge-line">
        <Select
          className="qv-knowledge-base-select"
          aria-label={t('knowledge.page.currentBase')}
          placeholder={t('knowledge.page.selectBase')}
          value={base?.id ?? null}
          options={bases.map(({ id, name, enabled }) => ({
            value: id,
            label: enabled ? name : name + t('knowledge.page.disabledSuffix'),
          }))}
          disabled={workspace.basesLoading || workspace.busy}
          onChange={workspace.choose}
        />
        <Button
          type="text"
          icon={<PlusOutlined aria-hidden />}
          disabled={!canIntake || isFull}
          onClick={() => onIntake('BASE')}
        >
          {t('knowledge.newBase')}
        </Button>
        <Button data-end disabled={!takesDocuments} onClick={() => onIntake('QA')}>
          {t('knowledge.addQa')}
        </Button>
        <Button type="primary" disabled={!takesDocuments} onClick={() => onIntake('FILE')}>
          {t('knowledge.uploadDoc')}
        </Button>
      </div>
      {canIntake && <ActionBlockers items={blockers} />}
    </>
  );
}

/**
 * Stands in for the documents while no base is selected. The cases build on each other: first
 * reading, then failed, then read but empty.
 */
function WithoutBase({ workspace, onCreate }: { workspace: Workspace; onCreate(): void }) {
  const { client, caps, basesLoading, canIntake, error, refreshAll } = workspace;
  if (!caps && basesLoading) {
    return (
      <Card>
        <Waiting label={t('knowledge.page.loadingBases')} />
      </Card>
    );
  }
  if (!caps) {
    // With a client the failure can be tried again here. Without one a retry would do nothing, so
    // this stays empty; the page's Warning shows the error in just that case, which also keeps it
    // from appearing twice.
    return client ? (
      <Card role="alert">
        <EmptyView size={120} title={t('knowledge.page.loadFailed')} text={error}>
          <Button type="primary" onClick={() => refreshAll()}>
            {t('knowledge.page.retry')}
          </Button>
        </EmptyView>
      </Card>
    ) : null;
  }
  // Closed intake leaves no button, since a base can't be made then. With open intake the button
  // is merely disabled while another change runs.
  const isOpen = caps.acceptNewData;
  return (
    <Card>
      <EmptyView
        size={120}
        title={t(isOpen ? 'knowledge.page.createFirst' : 'knowledge.page.noManageable')}
      >
        {isOpen && (
          <Button type="primary" disabled={!canIntake} onClick={onCreate}>
            {t('knowledge.newBase')}
          </Button>
        )}
      </EmptyView>
    </Card>
  );
}
