/*
 * Lets people rename, enable, disable or delete the selected base. Each action goes through the
 * workspace, which runs it, has the lists read again and gets onClose as the follow-up. The typed
 * name belongs to the page, which remembers it with its overlay; the question before deletion is
 * local state and is gone after a remount.
 */
import { Button, Input } from 'antd';
import { type SubmitEvent, useState } from 'react';
import type { ManagedBase } from '#shared/knowledge/bases';
import { KNOWLEDGE_NAME_MAX } from '#shared/knowledge/checks';
import { t } from '#shared/text/i18n';
import { Dialog } from '../../frame/widgets/dialog';
import { Field } from '../../frame/widgets/field';
import { Warning } from '../management/parts';
import { DeleteQuestion } from './delete-question';
import type { Workspace } from './use-workspace';

interface ManageDialogProps {
  workspace: Workspace;
  base: ManagedBase;
  name: string;
  onName(name: string): void;
  onClose(): void;
}

export function ManageDialog({ workspace, base, name, onName, onClose }: ManageDialogProps) {
  const { busy } = workspace;
  const [isAsking, setAsking] = useState(false);
  // Sends one changed field with the revision of the base as last listed. A failed change has the
  // lists read again too, so once they have arrived, the next try carries the newer revision.
  const update = (change: { name: string } | { enabled: boolean }): void =>
    workspace.change(
      (client) => client.updateBase(base.id, { ...change, expectedRevision: base.revision }),
      onClose,
    );

  // Without preventDefault the browser would submit the form itself and load the page anew. Outer
  // spaces are cut: "  Sales " is sent as "Sales". A name of spaces alone disables the submit
  // button, and that also keeps Enter from submitting.
  function rename(event: SubmitEvent): void {
    event.preventDefault();
    update({ name: name.trim() });
  }

  return (
    <Dialog open title={t('knowledge.page.manage')} busy={busy} onClose={onClose}>
      <div className="qv-knowledge-stack">
        <Warning text={workspace.error} />
        <Field label={t('knowledge.baseName')}>
          {(control) => (
            <form className="qv-knowledge-line qv-knowledge-naming" onSubmit={rename}>
              <Input
                {...control}
                autoFocus
                value={name}
                maxLength={KNOWLEDGE_NAME_MAX}
                disabled={busy}
                onChange={({ target }) => onName(target.value)}
              />
              <Button type="primary" disabled={busy || !name.trim()} htmlType="submit">
                {t('knowledge.saveName')}
              </Button>
            </form>
          )}
        </Field>
        <p className="qv-knowledge-quiet qv-knowledge-parted">{t('knowledge.page.disableNote')}</p>
        <div className="qv-knowledge-line">
          <Button disabled={busy} onClick={() => update({ enabled: !base.enabled })}>
            {t(base.enabled ? 'knowledge.page.disableBase' : 'knowledge.page.enableBase')}
          </Button>
          <Button data-end danger disabled={busy} onClick={() => setAsking(true)}>
            {t('knowledge.page.deleteBase')}
          </Button>
        </div>
      </div>
      {isAsking && (
        <DeleteQuestion
          title={t('knowledge.page.deleteBaseTitle', { name: base.name })}
          onDelete={() => workspace.deleteBase(onClose)}
          onClose={() => setAsking(false)}
        />
      )}
    </Dialog>
  );
}
