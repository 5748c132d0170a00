import { ExclamationCircleOutlined } from '@ant-design/icons';
import { GUIDE_ANCHORS } from '#shared/guides/anchors';
import { t } from '#shared/text/i18n';
import { useLive, useLiveState } from '../live/live-context';
import { idleSoundStatus, soundView } from '../live/sound-check';
import { askSelectedParagraphs } from '../live/transcript';
import { QuietButton } from '../screen/quiet-button';
import { useBottomEdge } from '../screen/use-bottom-edge';
import { ParagraphList } from './paragraph-list';
import { SilenceHintCard } from './silence-card';
import './transcript.css';

const FOLLOW_MARGIN_PX = 48;

/** Both sides of the conversation as they speak, the newest words lowest. */
export function TranscriptPanel({ onWordAdded }: { onWordAdded: () => void }) {
  const live = useLive();
  const selectedCount = useLiveState(({ transcript }) => transcript.selected.size);
  const isEditing = useLiveState(({ transcript }) => transcript.editing !== undefined);
  const hasRows = useLiveState(
    ({ transcript: { model, hidden } }) =>
      model.marks.length > 0 || model.paragraphs.some(({ id }) => !hidden.has(id)),
  );
  const card = useLiveState((state) => soundView(state).card);
  const isWaiting = useLiveState(idleSoundStatus) === 'waiting';
  const { scroller, content, onScroll } = useBottomEdge({
    marginPx: FOLLOW_MARGIN_PX,
    held: isEditing || !hasRows,
  });

  return (
    <section className="qv-transcript">
      <div className="qv-floating-head">
        <h2>{t('floating.transcript.title')}</h2>
        {selectedCount > 0 && (
          <QuietButton onClick={() => askSelectedParagraphs(live)}>
            {t('floating.transcript.generateCount', { n: selectedCount })}
          </QuietButton>
        )}
      </div>
      {card === 'no-frames' && <SilenceHintCard hint={card} />}
      <div
        ref={scroller}
        className="qv-transcript-scroller"
        data-guide={GUIDE_ANCHORS.fwTranscript}
        onScroll={onScroll}
      >
        <div ref={content} className="qv-transcript-content">
          {isWaiting && !card && (
            <p className="qv-transcript-note">{t('floating.soundCheck.waitingNote')}</p>
          )}
          {card && card !== 'no-frames' && <SilenceHintCard hint={card} />}
          {hasRows ? <ParagraphList onWordAdded={onWordAdded} /> : !card && <NothingSaid />}
        </div>
      </div>
    </section>
  );
}

function NothingSaid() {
  const error = useLiveState(({ hasEndFailed, sttError }) =>
    hasEndFailed ? t('floating.window.endNotReady') : sttError,
  );
  if (error) {
    return (
      <div className="qv-floating-empty qv-transcript-error" role="alert">
        <ExclamationCircleOutlined aria-hidden />
        {error}
      </div>
    );
  }
  return (
    <div className="qv-floating-empty">
      <strong>{t('floating.transcript.emptyTitle')}</strong>
      {t('floating.transcript.emptyHint')}
    </div>
  );
}
