/*
 * Shows the result of the self-check and lets people mend what failed, check again or start. The
 * check object does the work and the dialog object carries its current findings; rows, outcome and
 * texts are derived from those on each render and not stored. A row that can be explained by a
 * permission guide gets the card with its steps, and other failed rows get a short advice and one
 * button. Privacy issues outside the rows follow below them and have their own actions.
 */
import { AudioOutlined, SoundOutlined, UserOutlined } from '@ant-design/icons';
import { Button, Checkbox } from 'antd';
import { type Ref, useState } from 'react';
import { useStore } from 'zustand';
import {
  type SelfCheckAction,
  type SelfCheckFailure,
  type SelfCheckRow,
  selfCheckOutcome,
  selfCheckRows,
} from '#shared/launch/start-selfcheck';
import { promptKindOf, resolveRowGuide } from '#shared/permissions/permission-guide';
import { type TextKey, t } from '#shared/text/i18n';
import { useUpdateStore } from '../../frame/stores/update-store';
import { Dialog } from '../../frame/widgets/dialog';
import { Note } from '../../frame/widgets/note';
import { PermissionHelpLink } from '../../frame/widgets/permission-help-link';
import { PermissionGuideCard } from '../guide/permission-guide-card';
import { PrivacyRow } from '../privacy/privacy-row';
import { StateRow } from '../privacy/state-row';
import { usePrivacyActions } from '../privacy/use-privacy-actions';
import type { OpenSelfCheck, StartSelfCheck } from './self-check';

const ICONS = { meetingAudio: SoundOutlined, microphone: AudioOutlined, login: UserOutlined };

/**
 * Being a complete Record, this stops compiling when a failure is added without its text.
 */
const REASONS: Readonly<Record<SelfCheckFailure, TextKey>> = {
  'audio-not-heard': 'privacy.selfCheck.reason.audioNotHeard',
  'audio-mac-permission': 'privacy.selfCheck.reason.audioMacPermission',
  'mic-not-found': 'privacy.selfCheck.reason.micNotFound',
  'mic-failed': 'privacy.selfCheck.reason.micFailed',
  'mic-mac-permission': 'privacy.selfCheck.reason.micMacPermission',
  'mic-win-privacy': 'privacy.selfCheck.reason.micWinPrivacy',
  'login-expired': 'privacy.selfCheck.reason.loginExpired',
};

/**
 * Each of these texts has a twin whose key ends in "Hint", which rowTexts builds. The literal
 * types from "as const" let the compiler check that the built key exists; a Record of TextKey
 * would lose that.
 */
const WARNINGS = {
  'audio-mac-silent': 'privacy.selfCheck.warn.audioMacSilent',
  'mic-mac-silent': 'privacy.selfCheck.warn.micMacSilent',
} as const;

const ACTIONS: Readonly<Record<SelfCheckAction, TextKey>> = {
  'change-output': 'privacy.selfCheck.action.changeOutput',
  'open-system-settings': 'privacy.selfCheck.action.openSettings',
  recheck: 'privacy.selfCheck.action.recheck',
  'change-input': 'privacy.selfCheck.action.changeInput',
  relogin: 'privacy.selfCheck.action.relogin',
};

interface SelfCheckProps {
  check: StartSelfCheck;
  dialog: OpenSelfCheck;
}

export function StartSelfCheckDialog({ check, dialog }: SelfCheckProps) {
  const { others, busy } = dialog;
  // Handed over just when people start from here. Closing the dialog doesn't pass it on, so a tick
  // alone changes no preference.
  const [dontRemind, setDontRemind] = useState(false);
  const handlers = usePrivacyActions(() => check.refreshOthers());
  const rows = selfCheckRows(dialog.input);
  const outcome = selfCheckOutcome(rows);
  // The very object is compared further down, which works because filter keeps the row objects of
  // this render.
  const firstFailed = rows.find(({ state }) => state === 'fail');
  // An open privacy issue doesn't block the start but changes the button: with the outcome "go"
  // and one other item it is a plain "start anyway", and without the item it is the primary "start
  // interview". The outcome "hard" leaves neither a start nor a recheck button.
  const isReady = outcome === 'go' && others.length === 0;

  return (
    <Dialog
      open
      title={t('privacy.preflight.title')}
      onClose={() => check.cancel()}
      footNote={
        <>
          <Checkbox checked={dontRemind} onChange={({ target }) => setDontRemind(target.checked)}>
            {t('privacy.preflight.dontRemind')}
          </Checkbox>
          <Note>{t('privacy.preflight.dontRemindHint')}</Note>
        </>
      }
      footer={
        <>
          {outcome !== 'hard' && (
            <Button loading={busy} aria-disabled={busy} onClick={() => check.recheck()}>
              {t('privacy.selfCheck.action.recheck')}
            </Button>
          )}
          {(outcome === 'soft' || outcome === 'go') && (
            <Button
              type={isReady ? 'primary' : 'default'}
              disabled={busy}
              onClick={() => check.startAnyway({ dontRemind })}
            >
              {t(isReady ? 'privacy.preflight.startInterview' : 'privacy.selfCheck.startAnyway')}
            </Button>
          )}
        </>
      }
    >
      {rows
        .filter(({ state }) => state !== 'unknown' && state !== 'checking')
        .map((row) => (
          <SelfCheckRowView
            key={row.key}
            ref={row === firstFailed ? bringIntoView : null}
            row={row}
            check={check}
            dialog={dialog}
          />
        ))}
      {others.map((item) => (
        <PrivacyRow key={item.key} item={item} variant="check" {...handlers} />
      ))}
      <PermissionHelpLink muted />
    </Dialog>
  );
}

/** In a low window the button that mends a row would lie below the edge. */
function bringIntoView(row: HTMLElement | null): void {
  row?.scrollIntoView({ block: 'nearest' });
}

interface SelfCheckRowProps extends SelfCheckProps {
  ref: Ref<HTMLDivElement>;
  row: SelfCheckRow;
}

/**
 * Draws one row. The guide has precedence: where one is found, the advice and the button of the
 * row are left out, so people see one way to mend it and not two.
 */
function SelfCheckRowView({ ref, row, check, dialog }: SelfCheckRowProps) {
  const { guide, flow, appPath, removeReadd, busy } = dialog;
  // Subscribed to here, as it comes from the store of the check and not from the dialog object.
  const needsRelaunch = useStore(check.store, (state) => state.needsRelaunch);
  const interviewActive = useUpdateStore((updates) => updates.interviewActive);
  // needsRelaunch and removeReadd stand after the spread, so they win over fields of the same name
  // in flow.
  const found = resolveRowGuide(row, guide, { ...flow, needsRelaunch, removeReadd });
  const { stateText, advice } = rowTexts(row);
  const Icon = ICONS[row.key];

  return (
    <StateRow
      ref={ref}
      variant="check"
      icon={<Icon aria-hidden />}
      label={t(`privacy.selfCheck.label.${row.key}`)}
      level={row.reason ? 'attention' : 'on'}
      stateText={stateText}
      description={found ? undefined : advice}
      control={
        !found &&
        row.state === 'fail' && (
          <Button
            type="primary"
            size="small"
            disabled={busy}
            onClick={() => check.onRowAction(row.action, row.key)}
          >
            {t(ACTIONS[row.action])}
          </Button>
        )
      }
    >
      {found && (
        <PermissionGuideCard
          facts={{
            ...found,
            guide,
            promptKind: promptKindOf(row),
            jumpTarget: flow.jump ?? 'screen',
            appPath,
            removeReadd,
            interviewActive,
          }}
          busy={busy}
          onAction={(action) => check.onGuideAction(action)}
          onShowNotListed={() => check.showNotListed()}
          onMicReset={() => check.resetMicrophone()}
          onContact={() => check.contact()}
        />
      )}
    </StateRow>
  );
}

/**
 * A failed row gets advice without a state text, a warning gets both, and the rest gets a state
 * text. For example, "mic-mac-silent" gives privacy.selfCheck.warn.micMacSilent as the state and
 * the same key with "Hint" at its end as the advice.
 */
function rowTexts(row: SelfCheckRow): { stateText?: string; advice?: string } {
  if (row.state === 'fail') return { advice: t(REASONS[row.reason]) };
  if (row.state === 'warn') {
    return { stateText: t(WARNINGS[row.reason]), advice: t(`${WARNINGS[row.reason]}Hint`) };
  }
  // Meant for passed rows: the dialog has filtered out the unknown and the checking ones before
  // they get here.
  return { stateText: t(`privacy.selfCheck.pass.${row.key === 'login' ? 'loggedIn' : 'ready'}`) };
}
