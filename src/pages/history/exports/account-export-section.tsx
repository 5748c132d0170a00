/*
 * Shows the export requests of the signed-in account and lets the user make one, ask about it,
 * save its file or cancel it. A gate checks for a login first, then the section takes its rows and
 * actions from `useAccountExports`. Each row hands its presses back up as the name of an action,
 * and the section adds which row is meant. A new request takes two presses, one to open a banner
 * and one to confirm; whether that banner is open is the one piece of state kept here.
 */
import { Button } from 'antd';
import { useState } from 'react';
import type { AccountExportState } from '#shared/history/account-export';
import { type TextKey, t } from '#shared/text/i18n';
import { useAuthStore } from '../../frame/session/auth-store';
import { PerSignIn } from '../../frame/session/per-sign-in';
import { Banner } from '../../frame/widgets/banner';
import { StatusDot } from '../../frame/widgets/status-dot';
import type { Tone } from '../../frame/widgets/tone';
import type { ExportAction } from './export-actions';
import { type AccountExportRow, isTerminalExportRow } from './export-rows';
import { useAccountExports } from './use-account-exports';
import './account-export-section.css';

/**
 * UNKNOWN is no state of the server: it stands for a row whose status hasn't been heard yet. The
 * `Record` type makes the compiler ask for an entry when a state is added. The tone 'info' also
 * gives the row a busy dot, so changing a tone here can change more than a colour.
 */
const STATES: Record<AccountExportState | 'UNKNOWN', { text: TextKey; tone: Tone }> = {
  UNKNOWN: { text: 'settings.export.pendingResult', tone: 'warning' },
  QUEUED: { text: 'settings.export.phasePending', tone: 'info' },
  PROCESSING: { text: 'settings.export.phaseBuilding', tone: 'info' },
  READY: { text: 'settings.export.phaseReady', tone: 'success' },
  FAILED: { text: 'settings.export.phaseFailed', tone: 'error' },
  REVOKED: { text: 'settings.export.phaseInvalidated', tone: 'neutral' },
  EXPIRED: { text: 'settings.export.phaseExpired', tone: 'neutral' },
};

/** Where all data of the account is asked for and saved. It brings no box of its own. */
export function AccountExportSectionGate() {
  // Both an id and a token are needed. As the selector gives a plain boolean, a renewed token
  // doesn't draw the gate again; only signing in or out does.
  const isSignedIn = useAuthStore(({ user, token }) => Boolean(user?.id && token));
  if (!isSignedIn) return <p className="qv-export-text">{t('settings.export.loginRequired')}</p>;
  return <PerSignIn>{(userId) => <AccountExportSection userId={userId} />}</PerSignIn>;
}

/**
 * An error and rows can stand side by side, for instance when a later reload fails. The loading
 * line is for the time when there is neither a result nor an error.
 */
function AccountExportSection({ userId }: { userId: string }) {
  const { rows, ready, error, busy, canRequest, load, act, create, remove } =
    useAccountExports(userId);
  // Opening the banner sends nothing. `canRequest` is checked on both buttons because it may
  // change while the banner is open.
  const [isConfirming, setConfirming] = useState(false);

  // The banner goes first, whatever becomes of the request; progress and failure are told by the
  // rows and the error above them.
  function confirm(): void {
    setConfirming(false);
    create();
  }

  return (
    <section className="qv-export" aria-label={t('settings.export.sectionLabel')}>
      <div>
        <h3>{t('settings.export.title')}</h3>
        <p className="qv-export-text">{t('settings.export.desc')}</p>
      </div>
      <div className="qv-export-buttons">
        <Button disabled={!canRequest} onClick={() => setConfirming(true)}>
          {t('settings.export.request')}
        </Button>
        <Button type="text" disabled={busy} onClick={load}>
          {t('settings.export.reload')}
        </Button>
      </div>
      {isConfirming && (
        <Banner
          role="group"
          aria-label={t('settings.export.confirmLabel')}
          action={
            <>
              <Button size="small" type="primary" disabled={!canRequest} onClick={confirm}>
                {t('settings.export.confirm')}
              </Button>
              <Button size="small" type="text" onClick={() => setConfirming(false)}>
                {t('settings.export.notNow')}
              </Button>
            </>
          }
        >
          {t('settings.export.confirmDesc')}
        </Banner>
      )}
      {error && <Banner tone="warning">{error}</Banner>}
      {!ready && !error && (
        <p className="qv-export-text" role="status">
          {t('settings.export.loading')}
        </p>
      )}
      {rows.map((row) => (
        <ExportRow
          key={row.requestKey}
          row={row}
          onAct={(action) => void act(row, action)}
          onCollapse={() => remove(row)}
        />
      ))}
    </section>
  );
}

/**
 * Collapsing is not an `ExportAction`: it goes to `remove` and not to `act`, and is offered only
 * once the row is terminal.
 */
interface ExportRowProps {
  row: AccountExportRow;
  onAct(action: ExportAction): void;
  onCollapse(): void;
}

/**
 * The buttons follow the state. A terminal row can only be collapsed; any other can be queried and
 * cancelled, and a READY one saved as well. A row without a status doesn't count as terminal, so
 * the user can still ask what became of it.
 */
function ExportRow({ row, onAct, onCollapse }: ExportRowProps) {
  const { status, error, saved, busy = false } = row;
  // Eight characters are for reading and telling rows apart; the actions work with the whole key
  // of the row.
  const id = row.requestKey.slice(0, 8);
  const { text, tone } = STATES[status?.state ?? 'UNKNOWN'];
  // The size is counted in steps of 1024 with one decimal: 1536 bytes read as 1.5 KiB. The expiry
  // is written in the Chinese format whatever the language of the browser, but in its local time
  // zone.
  return (
    <article className="qv-export-row" aria-label={t('settings.export.rowLabel', { id })}>
      <div className="qv-export-facts">
        <h4 aria-live="polite">
          <StatusDot tone={tone} variant={tone === 'info' ? 'busy' : 'filled'}>
            {t(text)}
          </StatusDot>
        </h4>
        <p className="qv-export-text">
          {t('settings.export.requestId', { id })}
          {status
            ? t('settings.export.expiresAt', {
                date: new Date(status.expiresAt).toLocaleString('zh-CN'),
              })
            : t('settings.export.resumeHint')}
        </p>
        {status?.state === 'READY' && (
          <p className="qv-export-text">{`${status.filename} · ${(status.byteSize / 1024).toFixed(1)} KiB`}</p>
        )}
        {error && <Banner tone="warning">{error}</Banner>}
        {saved && (
          <p className="qv-export-text qv-export-saved" role="status">
            {t('settings.export.saved')}
          </p>
        )}
      </div>
      <div className="qv-export-buttons">
        {isTerminalExportRow(row) ? (
          <Button size="small" type="text" onClick={onCollapse}>
            {t('settings.export.collapse')}
          </Button>
        ) : (
          <>
            <Button size="small" loading={busy} disabled={busy} onClick={() => onAct('query')}>
              {t('settings.export.query')}
            </Button>
            {status?.state === 'READY' && (
              <Button size="small" type="primary" disabled={busy} onClick={() => onAct('save')}>
                {t('settings.export.download')}
              </Button>
            )}
            <Button size="small" type="text" disabled={busy} onClick={() => onAct('cancel')}>
              {t('settings.export.cancel')}
            </Button>
          </>
        )}
      </div>
    </article>
  );
}
