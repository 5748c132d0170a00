import { CloseOutlined } from '@ant-design/icons';
import { useState } from 'react';
import { t } from '#shared/text/i18n';
import './image-lightbox.css';

interface ImageLightboxProps {
  src: string;
  alt?: string;
  onClose: () => void;
}

/** A picture over the whole window, for as long as there is a source. */
export function ImageLightboxSlot(
  props: Omit<ImageLightboxProps, 'src'> & { src: string | null | undefined },
) {
  const { src } = props;
  return src ? <ImageLightbox key={src} {...props} src={src} /> : null;
}

/**
 * The browser's own modal keeps the focus inside, closes on Escape, and gives the focus back; but not
 * if it is only taken away.
 */
function showModal(dialog: HTMLDialogElement | null): () => void {
  dialog?.showModal();
  return () => dialog?.close();
}

function ImageLightbox({ src, alt = t('common.lightbox.original'), onClose }: ImageLightboxProps) {
  const [hasFailed, setHasFailed] = useState(false);
  return (
    <dialog
      ref={showModal}
      className="qv-lightbox"
      aria-modal
      aria-label={t('common.lightbox.viewOriginal')}
      onClose={onClose}
      onKeyDown={(event) => event.stopPropagation()}
      onClick={({ target, currentTarget }) =>
        target instanceof HTMLImageElement || currentTarget.close()
      }
    >
      {hasFailed ? (
        <p role="alert">{t('common.lightbox.loadFailed')}</p>
      ) : (
        <img src={src} alt={alt} onError={() => setHasFailed(true)} />
      )}
      <button type="button" aria-label={t('common.close')}>
        <CloseOutlined aria-hidden />
      </button>
    </dialog>
  );
}
