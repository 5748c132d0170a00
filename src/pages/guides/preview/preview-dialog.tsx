/*
 * Shows the steps of a preview run in a dialog, with a schematic of the floating window above the
 * text. The run holds the position, and the buttons and keys in here move it. Starting, cancelling
 * and the wish for no more reminders go to the opener through callbacks. The mode changes the
 * labels and which extras are offered, while the way through the steps stays the same.
 */
import { Button } from 'antd';
import { useEffect, useRef } from 'react';
import { t } from '#shared/text/i18n';
import { isWithin, useWindowEvent } from '../../frame/dom-events';
import { Dialog } from '../../frame/widgets/dialog';
import { KoiMascot } from '../../frame/widgets/koi-mascot';
import { Note } from '../../frame/widgets/note';
import { keyActionOf } from '../key-action';
import type { GuideRun } from '../use-guide';
import { FloatingSchematic } from './floating-schematic';
import './preview.css';

interface PreviewDialogProps {
  run: GuideRun;
  /** Before an interview, or because the user has asked for it. */
  mode: 'launch' | 'manual';
  /**
   * Shown in manual mode only.
   */
  manualNote?: string | undefined;
  /**
   * Called by the main button on the last step in both modes. In launch mode a second button calls
   * it on the earlier steps, to start without the rest.
   */
  onStart(): void;
  onCancel(): void;
  /**
   * Its button needs both launch mode and this callback.
   */
  onDontRemind?(): void;
}

/** Shows a run of the preview while it is open. What its end means is for the opener to say. */
export function GuidePreviewDialog(props: PreviewDialogProps) {
  const { run, mode, manualNote, onStart, onCancel, onDontRemind } = props;
  const { open, step, current, total, isLast } = run;
  const isLaunch = mode === 'launch';
  const primary = useRef<HTMLButtonElement>(null);
  const focusPrimary = () => primary.current?.focus();

  // The button that had the focus may have gone with its step.
  useEffect(() => {
    // When a focused button is removed, as the one for going back is on the first step, the
    // browser gives the focus to the body. Only then is it moved; a focus elsewhere is left where
    // the user put it.
    if (step && document.activeElement === document.body) primary.current?.focus();
  }, [step]);

  useWindowEvent('keydown', (event) => {
    // Keys pressed outside the dialog aren't meant for it.
    if (!open || !isWithin(event.target, '.qv-guide-preview')) return;
    const action = keyActionOf(event);
    // On the last step the next key does nothing here, so it can't start an interview; that takes
    // the button. Keys that move nothing return before preventDefault and keep their usual effect.
    if (action === 'next' && !isLast) run.next();
    else if (action === 'back' && current > 0) run.back();
    else return;
    event.preventDefault();
  });

  // Used on the last step alone. The steps before it have the plain label for going on.
  const lastLabel = isLaunch ? 'guide.preview.startInterview' : 'guide.gotIt';
  return (
    <Dialog
      open={open}
      className="qv-guide-preview"
      width={640}
      onClose={onCancel}
      afterOpenChange={(isOpen) => isOpen && focusPrimary()}
      title={
        <span className="qv-guide-preview-title">
          <KoiMascot state="acheng" size={40} />
          {t('guide.preview.title')}
        </span>
      }
      footNote={
        isLaunch &&
        onDontRemind && (
          <Button type="link" onClick={onDontRemind}>
            {t('guide.dontRemind')}
          </Button>
        )
      }
      footer={
        <>
          <span className="qv-guide-preview-progress" aria-hidden>
            {current + 1} / {total}
          </span>
          {isLaunch && !isLast && (
            <Button onClick={onStart}>{t('guide.preview.startDirectly')}</Button>
          )}
          {current > 0 && <Button onClick={run.back}>{t('guide.prev')}</Button>}
          <Button ref={primary} type="primary" onClick={isLast ? onStart : run.next}>
            {t(isLast ? lastLabel : 'guide.next')}
          </Button>
        </>
      }
    >
      <FloatingSchematic active={step?.hotspot} />
      <fieldset aria-label={t('guide.stepsLabel')} aria-live="polite" aria-atomic>
        <span className="qv-visually-hidden">
          {t('guide.stepOf', { current: current + 1, total })}
        </span>
        <h3>{step?.title}</h3>
        <p>{step?.body}</p>
      </fieldset>
      {!isLaunch && manualNote && <Note>{manualNote}</Note>}
    </Dialog>
  );
}
