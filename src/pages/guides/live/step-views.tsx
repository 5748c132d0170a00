/*
 * Draws the current step of a run over the floating window, either as a spotlight with a card or
 * as a one-line strip. Both ask useStepAnchor for the step's target and render nothing until there
 * is one, both hand their own element to useGuideKeys, and both take their buttons from
 * useStepControls. The kit's Tour supplies the mask and the positioning, while its own buttons,
 * indicators and keys are switched off, so that the run alone decides which step is shown.
 */
import { Button, Checkbox, Tour } from 'antd';
import { type ComponentProps, useEffect, useId, useRef, useState } from 'react';
import { t } from '#shared/text/i18n';
import { usePrefersReducedMotion } from '../../frame/hooks/use-reduced-motion';
import { floatingPage } from '../../frame/root/floating-app-host';
import { Tag } from '../../frame/widgets/tag';
import { GuideLiveAnnouncer } from '../announcer';
import type { GuideRun } from '../use-guide';
import { useGuideKeys } from './use-guide-keys';
import { type GuideTarget, useStepAnchor } from './use-step-anchor';
import './step-views.css';

/** Over the regions of the floating window, under all of its panels and menus. */
const TOUR_LAYER = 15;
/**
 * Kept outside the component so that Tour gets the same object on each render.
 */
const MASK = { color: 'rgb(0 0 0 / 0.25)' };
const SPOTLIGHT_RADIUS = 8;
/** The card's width with its arrow and the spotlight's margin. */
const CARD_ROOM = 280;

/** A spotlight on the step's element and a card beside it. The window stays usable under both. */
export function GuideTourOverlay({ run }: { run: GuideRun }) {
  const target = useStepAnchor(run);
  const behavior = usePrefersReducedMotion() ? 'instant' : 'smooth';
  if (!target) return null;
  // A step without an anchor has no element. Null tells Tour to put the card in the middle of the
  // window, with nothing cut out.
  const { element = null, gapOffset } = target;
  const placement = placementWithRoom(target);
  // Tour gets one entry for each step, all with the current step's target. That is enough, as it
  // draws only the entry at run.current, and the target is found anew when the step changes.
  return (
    <Tour
      open
      current={run.current}
      steps={run.steps.map(() => ({
        title: null,
        description: <GuideStepCard run={run} />,
        target: element,
        scrollIntoViewOptions: { block: 'center', behavior },
        ...(placement && { placement }),
      }))}
      rootClassName="qv-guide-tour"
      zIndex={TOUR_LAYER}
      getPopupContainer={floatingPage}
      mask={MASK}
      gap={{ radius: SPOTLIGHT_RADIUS, ...(gapOffset && { offset: gapOffset }) }}
      closable={false}
      keyboard={false}
      indicatorsRender={() => null}
      actionsRender={() => null}
    />
  );
}

/** The kit doesn't move a card back into the window that is too wide for the side it was given. */
function placementWithRoom({ element, placement }: GuideTarget) {
  if (!element || !placement) return undefined;
  const { left, right } = element.getBoundingClientRect();
  // A card on the left needs room between the window's edge and the element, one on the right the
  // room beyond it. In a window 1000 wide, an element from 300 to 800 leaves 300 on the left,
  // which is enough, but 200 on the right, so a card meant for the right goes on top.
  const room = placement === 'left' ? left : innerWidth - right;
  return room >= CARD_ROOM ? placement : 'top';
}

function GuideStepCard({ run }: { run: GuideRun }) {
  // Lets the key handler tell whether a key was pressed inside the card, and whether an open
  // overlay is the card's own.
  const card = useRef<HTMLDivElement>(null);
  useGuideKeys(run, card);
  // Ties title and body to the dialog for screen readers, with ids that don't clash with others on
  // the page.
  const id = useId();
  const { checkbox, progress, forward, skip, dontRemind } = useStepControls(run);
  return (
    <div
      ref={card}
      className="qv-guide-step"
      role="dialog"
      aria-labelledby={`${id}-title`}
      aria-describedby={`${id}-body`}
    >
      <GuideLiveAnnouncer run={run} />
      <small>{t('guide.tips')}</small>
      <h2 id={`${id}-title`}>
        {run.step?.title}
        {run.step?.isNew && <Tag tone="info">{t('guide.newBadge')}</Tag>}
      </h2>
      <p id={`${id}-body`}>{run.step?.body}</p>
      {checkbox}
      <div className="qv-guide-step-actions">
        {dontRemind}
        {progress}
        {run.current > 0 && <StepLink onClick={run.back}>{t('guide.prev')}</StepLink>}
        {skip}
        <Button type="primary" size="small" {...forward} />
      </div>
    </div>
  );
}

/** One line under the title bar, for a window that has no room for the card. */
export function GuideStrip({ run }: { run: GuideRun }) {
  const target = useStepAnchor(run);
  const element = target?.element;
  const strip = useRef<HTMLElement>(null);
  // Called even when no strip is rendered, as hooks must be. The ref is then null, and the handler
  // leaves the keys alone.
  useGuideKeys(run, strip);
  const { checkbox, progress, forward, skip, dontRemind } = useStepControls(run);

  // The strip has no spotlight, so the element itself is marked for the styles. The cleanup takes
  // the mark off when the step changes or the strip goes away.
  useEffect(() => {
    element?.setAttribute('data-guide-focus', '');
    return () => element?.removeAttribute('data-guide-focus');
  }, [element]);

  if (!target) return null;
  return (
    <section ref={strip} className="qv-guide-strip" aria-label={t('guide.tips')}>
      <GuideLiveAnnouncer run={run} />
      <strong>{run.step?.title}</strong>
      <p title={run.step?.body}>{run.step?.body}</p>
      {checkbox}
      {progress}
      <StepLink {...forward} />
      {skip}
      {dontRemind}
    </section>
  );
}

/** What card and strip both offer, each in its own order. */
function useStepControls(run: GuideRun) {
  // The tick stays here until the button of the last step hands it to complete. Skipping drops it.
  const [dontRemindNext, setDontRemindNext] = useState(false);
  return {
    checkbox: run.isLast && (
      <Checkbox
        checked={dontRemindNext}
        onChange={({ target }) => setDontRemindNext(target.checked)}
      >
        {t('guide.dontRemindNextTime')}
      </Checkbox>
    ),
    progress: (
      <span className="qv-guide-progress" aria-hidden>
        {run.current + 1} / {run.total}
      </span>
    ),
    forward: run.isLast
      ? { children: t('guide.done'), onClick: () => run.complete({ dontRemindNext }) }
      : { children: t('guide.next'), onClick: run.next },
    skip: <StepLink onClick={() => run.skip('button')}>{t('guide.skip')}</StepLink>,
    dontRemind: (
      <StepLink onClick={() => run.dontRemind('bubble')}>{t('guide.dontRemind')}</StepLink>
    ),
  };
}

/**
 * The props are spread last, so a caller can replace the type or the class. The type keeps the
 * button from submitting a form around it.
 */
function StepLink(props: ComponentProps<'button'>) {
  return <button type="button" className="qv-guide-link" {...props} />;
}
