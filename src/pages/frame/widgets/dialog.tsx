import { Button, Modal, type ModalProps } from 'antd';
import { type ReactNode, useEffect } from 'react';
import { create } from 'zustand';
import { t } from '#shared/text/i18n';
import { useIsWakingPress } from '../hooks/use-is-waking-press';
import { classNames } from './class-names';
import { FocusReturn } from './focus-return';
import './dialog.css';

const useOpenDialogs = create(() => ({ count: 0 }));

/** Whether any dialog of this window waits for a choice. */
export const useIsAsked = (): boolean => useOpenDialogs(({ count }) => count > 0);

function countWhileOpen(): () => void {
  const add = (change: number) =>
    useOpenDialogs.setState(({ count }) => ({ count: count + change }));
  add(1);
  return () => add(-1);
}

interface DialogProps
  extends Pick<
    ModalProps,
    'afterClose' | 'afterOpenChange' | 'zIndex' | 'focusable' | 'className'
  > {
  open: boolean;
  /** Asked for by the cross and by Escape. Without it only the dialog's own buttons lead out. */
  onClose?: (() => void) | undefined;
  /** In place of the cross, where closing means something else. */
  closeButton?: { icon: ReactNode; label: string };
  /** A click beside the dialog closes it too: for one in which nothing typed can be lost. */
  closeOnVeil?: boolean;
  /** It comes up by itself, perhaps while somebody types, whose next blank must press nothing. */
  uninvited?: boolean;
  /** While its work runs it can't be closed. */
  busy?: boolean;
  title: ReactNode;
  subtitle?: ReactNode;
  /** 420 for a question, 560 for a short form, 760 for reading. */
  width?: number;
  /** The buttons, the main one last. */
  footer?: ReactNode;
  /** At the left of the buttons. */
  footNote?: ReactNode;
  children?: ReactNode;
}

/**
 * The ref of anything in a dialog that is to have the focus itself, and not its first button or link.
 * The kit looks for the first thing that Tab reaches, again whenever a page behind takes the focus.
 */
export function letDialogHaveFocus(content: HTMLElement | null): void {
  content?.closest('[role=dialog]')?.setAttribute('tabindex', '0');
}

/** In a low window its content scrolls, between title and buttons. */
export function Dialog(props: DialogProps) {
  const {
    onClose,
    closeButton,
    closeOnVeil = false,
    uninvited = false,
    busy = false,
    subtitle,
    footer,
    footNote,
    ...frame
  } = props;
  const { width = 560, className, children, ...kit } = frame;
  const closable = onClose !== undefined && !busy;
  const isWakingPress = useIsWakingPress();
  useEffect(() => (props.open ? countWhileOpen() : undefined), [props.open]);
  return (
    <>
      <FocusReturn isOpen={kit.open} />
      <Modal
        className={classNames('qv-dialog', className)}
        width={width}
        centered
        destroyOnHidden
        closable={
          onClose !== undefined && {
            disabled: busy,
            'aria-label': closeButton?.label ?? t('common.close'),
            ...(closeButton && { closeIcon: closeButton.icon }),
          }
        }
        keyboard={closable}
        mask={{ closable: closable && closeOnVeil && !isWakingPress }}
        onCancel={() => onClose?.()}
        footer={
          footer || footNote ? (
            <>
              {footNote && <div className="qv-dialog-foot-note">{footNote}</div>}
              {footer}
            </>
          ) : null
        }
        {...kit}
      >
        {subtitle && <div className="qv-dialog-subtitle">{subtitle}</div>}
        <div className="qv-dialog-content" ref={uninvited ? letDialogHaveFocus : undefined}>
          {children}
        </div>
      </Modal>
    </>
  );
}

interface ConfirmDialogProps
  extends Pick<DialogProps, 'open' | 'title' | 'busy' | 'children' | 'zIndex' | 'afterClose'> {
  /** Names the deed: "删除", never "确定". */
  confirmLabel: string;
  cancelLabel?: string;
  /** The deed deletes something. */
  danger?: boolean;
  /** Enter keeps things as they are. */
  focusCancel?: boolean;
  onConfirm: () => void;
  onCancel: () => void;
}

/** One question with two answers. */
export function ConfirmDialog(props: ConfirmDialogProps) {
  const { confirmLabel, cancelLabel = t('common.cancel'), onConfirm, onCancel, ...rest } = props;
  const { danger = false, focusCancel = false, busy = false, ...dialog } = rest;
  return (
    <Dialog
      {...dialog}
      className="qv-confirm-dialog"
      width={420}
      busy={busy}
      onClose={onCancel}
      footer={
        <>
          <Button disabled={busy} autoFocus={focusCancel} onClick={onCancel}>
            {cancelLabel}
          </Button>
          <Button type="primary" danger={danger} loading={busy} onClick={onConfirm}>
            {confirmLabel}
          </Button>
        </>
      }
    />
  );
}
