/*
 * Renders the field and the send button for a question in the user's own words. The text lives in
 * the shared live state, so typed characters and words clicked in the transcript end up in one
 * value. Its focus is recorded there too, and a paragraph reads that to leave the caret in the
 * field while a word is pressed.
 */
import { ArrowUpOutlined } from '@ant-design/icons';
import type { Ref } from 'react';
import { GUIDE_ANCHORS } from '#shared/guides/anchors';
import { t } from '#shared/text/i18n';
import { isComposing } from '../../frame/dom-events';
import { useLive, useLiveState } from '../live/live-context';
import { askText } from '../live/rounds';
import { QuietButton } from '../screen/quiet-button';
import './manual-input.css';

/** For a question that wasn't heard: typed, or clicked together from the transcript's words. */
export function ManualInput({ ref }: { ref: Ref<HTMLInputElement> }) {
  const live = useLive();
  const text = useLiveState(({ manualInput }) => manualInput);

  function send(): void {
    // The field is emptied only if askText accepts the text; otherwise it stays for another try.
    if (askText(live, text)) live.set({ manualInput: '' });
  }

  return (
    <div className="qv-floating-ask" data-guide={GUIDE_ANCHORS.fwManualInput}>
      <input
        ref={ref}
        aria-label={t('floating.input.placeholder')}
        placeholder={t('floating.input.placeholder')}
        value={text}
        onChange={(event) => live.set({ manualInput: event.target.value })}
        onFocus={() => live.set({ manualInputFocused: true })}
        onBlur={() => live.set({ manualInputFocused: false })}
        onKeyDown={(event) => event.key === 'Enter' && !isComposing(event) && send()}
      />
      <QuietButton
        icon={<ArrowUpOutlined />}
        label={t('floating.input.send')}
        disabled={!text.trim()}
        onClick={send}
      />
    </div>
  );
}
