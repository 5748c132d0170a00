/*
 * Shows a drop area that is also a button, and passes on a picture once it has been checked.
 * Picking, dropping and pasting all end in the same function, which either reports a fault or
 * hands file and name to the caller. The chosen picture lives with the caller and comes back as a
 * prop, from which the preview is made.
 */
import { PictureOutlined } from '@ant-design/icons';
import { App } from 'antd';
import { type DragEvent, useEffect, useRef, useState } from 'react';
import { JOB_IMAGE_TYPES, jobImageFault } from '#shared/jobs/new-job';
import { t } from '#shared/text/i18n';
import { useWindowEvent } from '../../frame/dom-events';
import { Note } from '../../frame/widgets/note';
import type { JobImage } from './use-add-job';

interface JobImageDropProps {
  image: JobImage | null;
  onChange: (image: JobImage) => void;
}

/** Takes a picture that is picked, dropped, or pasted anywhere in the window. */
export function JobImageDrop({ image, onChange }: JobImageDropProps) {
  const { message } = App.useApp();
  const picker = useRef<HTMLInputElement>(null);
  const preview = usePreview(image?.file);

  // The fallback counts just for a file with an empty name: it becomes paste.png when pasted and
  // job.png otherwise.
  function take(file: File | null | undefined, unnamed = 'job.png'): void {
    if (!file) return;
    // A refused file leaves the picture that was chosen before in place.
    const fault = jobImageFault(file);
    if (fault) message.error(t(fault));
    else onChange({ file, name: file.name || unnamed });
  }

  useWindowEvent('paste', ({ clipboardData }) => {
    const items = Array.from(clipboardData?.items ?? []);
    // Takes the first item that is an image. Pasted text has none, so nothing happens here and the
    // paste goes its usual way.
    take(items.find(({ type }) => type.startsWith('image/'))?.getAsFile(), 'paste.png');
  });

  function drop(event: DragEvent): void {
    // Otherwise the browser would open the dropped file itself. The same call on dragover is what
    // lets a drop happen here at all.
    event.preventDefault();
    take(event.dataTransfer.files[0]);
  }

  return (
    <>
      <button
        type="button"
        className="qv-add-job-drop"
        onClick={() => picker.current?.click()}
        onDragOver={(event) => event.preventDefault()}
        onDrop={drop}
      >
        {preview ? (
          <img src={preview} alt={t('jobs.add.imageLabel')} draggable={false} />
        ) : (
          <>
            <PictureOutlined aria-hidden />
            <strong>{t('jobs.add.dropHint')}</strong> <span>{t('jobs.add.imageNote')}</span>
          </>
        )}
      </button>
      <input
        ref={picker}
        type="file"
        hidden
        accept={JOB_IMAGE_TYPES.join()}
        onChange={({ target }) => {
          take(target.files?.[0]);
          // Else the same file could not be picked again.
          target.value = '';
        }}
      />
      <Note>{t('jobs.add.pasteShortcut')}</Note>
    </>
  );
}

function usePreview(file: File | undefined): string | undefined {
  const [address, setAddress] = useState<string>();
  useEffect(() => {
    if (!file) return;
    const made = URL.createObjectURL(file);
    setAddress(made);
    // Runs when another file comes or the component goes; until then the address keeps the file's
    // data alive.
    return () => URL.revokeObjectURL(made);
  }, [file]);
  return address;
}
