import { type KeyboardEvent, type ReactNode, useId, useLayoutEffect, useRef } from 'react';
import { focusNextButton } from '../screen/dom';
import './layers.css';

interface VeilDialogProps {
  /** Says where the veil lies among the window's layers, and how much of the window it covers. */
  layer: 'end' | 'expiry' | 'pairing';
  icon?: ReactNode;
  title: string;
  /** The main one last: it gets the focus. */
  buttons: ReactNode;
  children: ReactNode;
}

/** A dialog inside the window's own layers, which is there at once and gives the focus back. */
export function VeilDialog({ layer, icon, title, buttons, children }: VeilDialogProps) {
  const id = useId();
  const foot = useRef<HTMLDivElement>(null);
  // Above the dialog of an expired interview, the title bar can still be used.
  const isModal = layer !== 'expiry';

  useLayoutEffect(() => {
    const before = document.activeElement;
    foot.current?.querySelector<HTMLElement>(':scope > :last-child')?.focus();
    return () => {
      if (before instanceof HTMLElement) before.focus({ preventScroll: true });
    };
  }, []);

  function keepFocusInside(event: KeyboardEvent): void {
    if (event.key !== 'Tab' || !isModal) return;
    event.preventDefault();
    focusNextButton(event.currentTarget, event.shiftKey ? -1 : 1);
  }

  return (
    <div className="qv-floating-veil" data-layer={layer}>
      <div
        className="qv-floating-dialog qv-floating-solid"
        role="alertdialog"
        aria-modal={isModal}
        aria-labelledby={`${id}-title`}
        aria-describedby={`${id}-text`}
        tabIndex={-1}
        onKeyDown={keepFocusInside}
      >
        {icon && (
          <span className="qv-floating-dialog-icon" aria-hidden>
            {icon}
          </span>
        )}
        <h2 id={`${id}-title`}>{title}</h2>
        <div id={`${id}-text`}>{children}</div>
        <div ref={foot} className="qv-floating-dialog-buttons">
          {buttons}
        </div>
      </div>
    </div>
  );
}
