/*
 * Shows the settings in a drawer over the running interview, driven by `panel` in the live state.
 * The outer component decides whether the drawer is mounted, the inner one draws it and closes it
 * through `closePanel`. The style rows read the chosen preset from the live state and write it
 * back with `changeStyle`, so they keep no choice of their own. Below them stand the general
 * preference tabs.
 */
import { Button } from 'antd';
import { useEffect, useId, useState } from 'react';
import { ANSWER_TONE_PRESETS, type AnswerTonePreset } from '#shared/launch/answer-presets';
import { depthPresets, hiringModeOfDepth } from '#shared/launch/answer-profile';
import { t } from '#shared/text/i18n';
import { Chip } from '../../frame/widgets/chips';
import { CloseButton } from '../../frame/widgets/close-button';
import { FocusReturn } from '../../frame/widgets/focus-return';
import { PreferenceTabs } from '../../settings/index';
import { changeStyle } from '../live/interview';
import { useLive, useLiveState } from '../live/live-context';
import { closePanel } from '../live/panels';
import type { AnswerStyle } from '../live/state';
import { useEscapeFirst } from '../screen/dom';
import './settings-drawer.css';

/** A little longer than it takes to slide out. */
const REMOVE_AFTER_MS = 180;

/** Settings without leaving the interview. Closed, nothing of it exists. */
export function FloatingSettingsDrawer() {
  const { clock } = useLive();
  const isOpen = useLiveState(({ panel }) => panel === 'settings');
  const [lingers, setLingers] = useState(false);
  // Opening sets `lingers` at once, closing clears it 180 ms later. If the drawer is opened again
  // after 100 ms, the cleanup cancels the timer, so the drawer isn't taken away while open.
  useEffect(() => {
    if (isOpen) return setLingers(true);
    const timer = clock.setTimeout(() => setLingers(false), REMOVE_AFTER_MS);
    return () => clock.clearTimeout(timer);
  }, [clock, isOpen]);
  // `isOpen` mounts the drawer in the same render, before the effect has run. After closing,
  // `lingers` alone keeps it, so that `data-open` can turn false on an element that is still there
  // to slide out.
  return (isOpen || lingers) && <Drawer isOpen={isOpen} />;
}

function Drawer({ isOpen }: { isOpen: boolean }) {
  const live = useLive();
  const titleId = useId();
  // Serves as the key of the tabs as well as their default: when the wanted tab changes, they are
  // mounted anew and start on it.
  const tab = useLiveState(({ settingsTab }) => settingsTab);
  const close = () => closePanel(live);
  // While sliding out the drawer is still mounted, but then it neither closes a second time nor
  // returns true for the key.
  useEscapeFirst(() => {
    if (isOpen) close();
    return isOpen;
  });
  // `inert` keeps focus and clicks away from a drawer that is closed but still sliding out.
  return (
    <div
      className="qv-floating-drawer"
      role="dialog"
      aria-labelledby={titleId}
      data-open={isOpen}
      inert={!isOpen}
    >
      <FocusReturn />
      <div className="qv-floating-drawer-head">
        <CloseButton label={t('floating.drawer.closeLabel')} onClick={close} />
        <h2 id={titleId}>{t('floating.drawer.title')}</h2>
        <Button type="primary" size="small" onClick={close}>
          {t('floating.drawer.done')}
        </Button>
      </div>
      <p className="qv-floating-drawer-hint">{t('floating.drawer.closeHint')}</p>
      <div className="qv-floating-drawer-body">
        <ThisInterview />
        <PreferenceTabs key={tab} variant="popover" defaultTab={tab} />
      </div>
    </div>
  );
}

/**
 * The depth presets are worked out from the depth in use, so the list can change with the choice;
 * a depth starting with `biz-` passes false as the second argument. The tones are a fixed list.
 */
function ThisInterview() {
  // The position doesn't tell the list: its category may have been chosen by hand.
  const depths = useLiveState(({ style: { depth } }) =>
    depthPresets(hiringModeOfDepth(depth), !depth.startsWith('biz-')),
  );
  return (
    <div className="qv-floating-style">
      <h3>{t('floating.drawer.thisInterview')}</h3>
      <StyleRow of="depth" presets={depths} />
      <StyleRow of="tone" presets={ANSWER_TONE_PRESETS} />
      <small>{t('floating.drawer.scopeNote')}</small>
    </div>
  );
}

/**
 * React passes null when the chip goes. Being one function for the whole module, it keeps its
 * identity as a ref, so it runs when a chip becomes the chosen one and not at every render. With
 * `nearest`, a chip in full view doesn't move.
 */
function bringIntoView(chip: HTMLElement | null): void {
  chip?.scrollIntoView({ block: 'nearest', inline: 'nearest' });
}

/**
 * `of` names three things at once: the field read from the style, the field changed by a click,
 * and the end of the heading's text key.
 */
function StyleRow({ of, presets }: { of: 'depth' | 'tone'; presets: readonly AnswerTonePreset[] }) {
  const live = useLive();
  const labelId = useId();
  const chosen = useLiveState(({ style }) => style[of]);
  // Gives an empty label when the style's key isn't among this row's presets.
  const labelOf = (style: AnswerStyle) => presets.find(({ key }) => key === style[of])?.label ?? '';
  // In the click handler, `detail` is 1 for a first click and 0 for a press by keyboard, so both
  // change the style; from 2 on the click is ignored.
  return (
    <>
      <span id={labelId}>{t(`floating.drawer.${of}`)}</span>
      <fieldset
        aria-labelledby={labelId}
        // A mouse has only the one wheel.
        onWheel={({ currentTarget, deltaY }) => currentTarget.scrollBy(deltaY, 0)}
      >
        {presets.map(({ key, label, desc }) => (
          <Chip
            key={key}
            ref={key === chosen ? bringIntoView : undefined}
            title={desc}
            aria-pressed={key === chosen}
            // A double click's second one meets the chip that has come under the pointer.
            onClick={({ detail: clicks }) =>
              clicks > 1 || changeStyle(live, { [of]: key }, labelOf)
            }
            // The browser leaves a chip in the fade that the keyboard has reached.
            onKeyUp={({ currentTarget }) => bringIntoView(currentTarget)}
          >
            {label}
          </Chip>
        ))}
      </fieldset>
    </>
  );
}
