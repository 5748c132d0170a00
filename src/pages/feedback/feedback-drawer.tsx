/*
 * Draws the feedback drawer and decides which panel fills it. The preset only seeds the chosen
 * tab; from then on clicks, arrow keys and a sent feedback change it, while the server's
 * capabilities decide whether the showcase tab exists. Only the current panel is mounted, so
 * whatever must outlast a change of tab can't live in a panel's own state.
 */
import { type KeyboardEvent, useEffect, useRef, useState } from 'react';
import { valuesOf } from '#shared/feedback/vocabulary';
import { type TextKey, t } from '#shared/text/i18n';
import { isWithin } from '../frame/dom-events';
import { Drawer } from '../frame/widgets/drawer';
import { type FeedbackPreset, useFeedbackDrawerStore } from './drawer-store';
import { cycleFocus } from './keep-focus';
import { NewReplyDot } from './new-reply-dot';
import { FeedbackContactPanel } from './tabs/contact-panel';
import { MyFeedbackList } from './tabs/my-feedback-list';
import { ShowcasePanel } from './tabs/showcase-panel';
import { readFeedbackCapabilitiesAnew, useFeedbackCapabilities } from './use-feedback-capabilities';
import { FeedbackWriteForm } from './write/write-form';
import './feedback.css';

type Tab = FeedbackPreset['tab'];

const TAB_LABELS = {
  write: 'feedback.tab.write',
  mine: 'feedback.tab.mine',
  showcase: 'feedback.tab.public',
  contact: 'feedback.tab.contact',
} as const satisfies Record<Tab, TextKey>;

const ARROW_STEPS: Readonly<Record<string, number>> = { ArrowLeft: -1, ArrowRight: 1 };

interface FeedbackDrawerProps {
  preset: FeedbackPreset;
  appVersion: string;
  besideSidebar?: boolean;
}

/** One opening of the feedback centre. A tab begins afresh each time it is shown. */
export function FeedbackDrawer({ preset, appVersion, besideSidebar = false }: FeedbackDrawerProps) {
  const { showcase } = useFeedbackCapabilities();
  const { closeDrawer, sentSeq } = useFeedbackDrawerStore();
  const [wanted, select] = useState(preset.tab);
  const tabs = valuesOf(TAB_LABELS).filter((one) => showcase || one !== 'showcase');
  // The wish is kept and only what is shown falls back. If the showcase is turned off while it is
  // open, the form takes its place, and the showcase comes back with the capability unless another
  // tab was chosen meanwhile.
  const tab = tabs.includes(wanted) ? wanted : 'write';

  function onKeyDown(event: KeyboardEvent): void {
    cycleFocus(event);
    const step = ARROW_STEPS[event.key];
    // Arrow keys pressed elsewhere, as in the text field, keep their usual effect.
    if (!step || !isWithin(event.target, '[role=tab]')) return;
    // With four tabs, left from the first gives -1 % 4 = -1, and at(-1) is the last; right from
    // the last gives 4 % 4 = 0, the first.
    select(tabs.at((tabs.indexOf(tab) + step) % tabs.length) ?? tab);
  }

  function showSubmitted(): void {
    void readFeedbackCapabilitiesAnew();
    select('mine');
  }

  const items = tabs.map((key) => ({ key, label: <TabLabel tab={key} isCurrent={key === tab} /> }));
  return (
    <Drawer
      open
      onClose={closeDrawer}
      onKeyDown={onKeyDown}
      autoFocus={false}
      focusable={{ trap: false }}
      className="qv-feedback-drawer"
      width={520}
      besideSidebar={besideSidebar}
      title={t('feedback.title')}
      subtitle={t('feedback.desc')}
      tabs={{ items, current: tab, onChange: select }}
    >
      {tab === 'write' && (
        <FeedbackWriteForm
          key={sentSeq}
          preset={preset}
          appVersion={appVersion}
          onSubmitted={showSubmitted}
        />
      )}
      {tab === 'mine' && (
        <MyFeedbackList showcase={showcase} onChanged={readFeedbackCapabilitiesAnew} />
      )}
      {tab === 'showcase' && <ShowcasePanel />}
      {tab === 'contact' && <FeedbackContactPanel section={preset.section} />}
    </Drawer>
  );
}

/** The focus goes with the selection: on opening, with the arrow keys, and after sending. */
function TabLabel({ tab, isCurrent }: { tab: Tab; isCurrent: boolean }) {
  const label = useRef<HTMLSpanElement>(null);
  useEffect(() => {
    if (!isCurrent) return;
    // The focus waits for the next frame. If the selection moves on before that, the cleanup
    // cancels the wait, so a tab that was only passed through doesn't take the focus.
    const frame = requestAnimationFrame(() =>
      label.current?.closest<HTMLElement>('[role=tab]')?.focus({ preventScroll: true }),
    );
    return () => cancelAnimationFrame(frame);
  }, [isCurrent]);
  return (
    <span ref={label}>
      {t(TAB_LABELS[tab])}
      {tab === 'mine' && <NewReplyDot />}
    </span>
  );
}
