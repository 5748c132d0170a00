/*
 * Draws the picture of a guide card, either a film from the bundled clips or a mock of a system
 * prompt built from markup. Both go through the same preview, a button that opens its content
 * larger in a dialog, with the caption below. The pictures themselves are hidden from screen
 * readers, which get the hint of the button and the title of the dialog instead.
 */
import { PictureOutlined, ZoomInOutlined } from '@ant-design/icons';
import { type ReactNode, useState } from 'react';
import type { DemoClip, PromptKind } from '#shared/permissions/guide-cards';
import { t } from '#shared/text/i18n';
import { Dialog } from '../../frame/widgets/dialog';

/** A film is shipped by putting it into this folder under its code: "M-2.webm". */
const CLIPS = import.meta.glob('./clips/*.webm', { eager: true, query: '?url', import: 'default' });

/**
 * In pixels. A window 1000 wide gives a dialog of 800, and from 1200 on it stays at 960.
 */
const ZOOMED_MAX_WIDTH = 960;

const PROMPT_TEXTS = {
  screen: { title: 'screenDialogTitle', refuse: 'screenDialogDeny', accept: 'screenDialogOpen' },
  microphone: { title: 'micDialogTitle', refuse: 'micDialogDeny', accept: 'micDialogOk' },
} as const;

/** The film that shows a card's steps; a placeholder where there is none to play. */
export function GuideDemoMedia({ clip, caption }: { clip: DemoClip | 'missing'; caption: string }) {
  // The key has to match the glob's letter for letter: "M-2" looks up "./clips/M-2.webm". A code
  // without a file finds nothing and gets the placeholder.
  const source = CLIPS[`./clips/${clip}.webm`];
  // Keeps the address that failed and not a mere flag, so a card that moves on to another film
  // gives that one its own try.
  const [broken, setBroken] = useState<string>();
  if (!source || source === broken) {
    return (
      <div className="qv-guide-media qv-guide-placeholder" data-clip={clip} aria-hidden>
        <PictureOutlined />
      </div>
    );
  }
  // Asked at each render and not watched. Where less motion is wanted, the film neither starts by
  // itself nor loops.
  const moves = !matchMedia('(prefers-reduced-motion: reduce)').matches;
  return (
    <ZoomablePreview caption={caption}>
      <video
        src={source}
        muted
        playsInline
        preload="metadata"
        loop={moves}
        autoPlay={moves}
        tabIndex={-1}
        aria-hidden
        onError={() => setBroken(source)}
      />
    </ZoomablePreview>
  );
}

/** A drawing of the prompt of macOS, so that people know what to look for. */
export function SystemPromptMock({ kind, caption }: { kind: PromptKind; caption: string }) {
  const { title, refuse, accept } = PROMPT_TEXTS[kind];
  return (
    <ZoomablePreview caption={caption}>
      <span className="qv-prompt-mock" aria-hidden>
        <span className="qv-prompt-mock-box">
          <b>{t(`privacy.permGuide.card.prompt-pending.${title}`)}</b>
          {kind === 'screen' && t('privacy.permGuide.card.prompt-pending.screenDialogBody')}
          <span className="qv-prompt-mock-buttons">
            <span>{t(`privacy.permGuide.card.prompt-pending.${refuse}`)}</span>
            <b>{t(`privacy.permGuide.card.prompt-pending.${accept}`)}</b>
          </span>
        </span>
        {t('privacy.permGuide.card.prompt-pending.asReference')}
      </span>
    </ZoomablePreview>
  );
}

/**
 * The children are placed twice, in the button and in the dialog, so a film has two elements that
 * play independently. Both report errors to the same state in GuideDemoMedia, and one error
 * replaces the whole preview, dialog included.
 */
function ZoomablePreview({ caption, children }: { caption: string; children: ReactNode }) {
  const [isZoomed, setZoomed] = useState(false);
  // As a key, it has the small film begin anew after each look at the large one.
  const [looks, setLooks] = useState(0);
  const hint = t('privacy.permGuide.zoomHint');
  return (
    <div className="qv-guide-media">
      <button type="button" onClick={() => setZoomed(true)}>
        <span key={looks}>{children}</span>
        <ZoomInOutlined aria-hidden />
        <span className="qv-visually-hidden">{hint}</span>
      </button>
      <span aria-hidden>{hint}</span>
      <Dialog
        open={isZoomed}
        closeOnVeil
        width={Math.min(ZOOMED_MAX_WIDTH, innerWidth * 0.8)}
        title={<span className="qv-visually-hidden">{caption}</span>}
        onClose={() => {
          setZoomed(false);
          // Counted on closing, so the small film starts over when it comes into view again.
          setLooks(looks + 1);
        }}
      >
        <figure className="qv-guide-zoomed">
          {children}
          <figcaption>{caption}</figcaption>
        </figure>
      </Dialog>
    </div>
  );
}
