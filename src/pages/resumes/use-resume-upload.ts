import { App } from 'antd';
import { useRef, useState } from 'react';
import {
  MIB,
  type ResumeFormats,
  resumeDialogExtensions,
  resumeFileAllowed,
  resumeUploadErrorText,
} from '#shared/resumes/formats';
import { t } from '#shared/text/i18n';
import { core } from '../frame/bridge';
import { useSignedInId, whileSignedIn } from '../frame/hooks/use-signed-in-id';
import { uploadResume } from './resume-list';
import { useResumeCapabilities } from './use-resume-capabilities';

/** Both ways tell the user how it went, never fail, and give whether a résumé was uploaded. */
interface ResumeUpload {
  uploading: boolean;
  formats: ResumeFormats;
  /** Lets the user pick a file. */
  upload(): Promise<boolean>;
  /** For a dropped file. Of one with a wrong name it says nothing: that is for the page to explain. */
  uploadFile(file: File): Promise<boolean>;
}

type Picked = { fileName: string; fileBase64: string } | { error: string } | undefined;

export function useResumeUpload(): ResumeUpload {
  const { message } = App.useApp();
  const formats = useResumeCapabilities();
  const [uploading, setUploading] = useState(false);
  // Nobody uploads, or hears of, what was picked by somebody else.
  const isTheirs = whileSignedIn(useSignedInId());
  // Unlike `uploading` it holds from the first moment, and while the file is being chosen.
  const isTaken = useRef(false);

  async function send(pick: () => Promise<Picked>): Promise<boolean> {
    if (isTaken.current) return false;
    isTaken.current = true;
    try {
      const picked = await pick();
      if (!picked || !isTheirs()) return false;
      if ('error' in picked) {
        message.error(picked.error);
        return false;
      }
      setUploading(true);
      await uploadResume(picked.fileName, picked.fileBase64);
      if (!isTheirs()) return false;
      message.success(t('resume.uploadSuccess', { fileName: picked.fileName }));
      return true;
    } catch (error) {
      if (isTheirs()) message.error(resumeUploadErrorText(error, t('resume.uploadFailed')));
      return false;
    } finally {
      isTaken.current = false;
      setUploading(false);
    }
  }

  return {
    uploading,
    formats,
    upload: () => send(() => pickInDialog(formats)),
    uploadFile: (file) => send(() => readHeld(file, formats)),
  };
}

function pickInDialog(formats: ResumeFormats): Promise<Picked> {
  return core().invoke('file:open', {
    filters: [{ name: t('resume.uploadFileFilter'), extensions: resumeDialogExtensions(formats) }],
    maxSizeBytes: formats.maxBytes,
  });
}

async function readHeld(file: File, formats: ResumeFormats): Promise<Picked> {
  if (!resumeFileAllowed(file.name, formats)) return undefined;
  if (file.size > formats.maxBytes) {
    return { error: t('system.file.tooLarge', { n: Math.round(formats.maxBytes / MIB) }) };
  }
  return { fileName: file.name, fileBase64: await base64Of(file) };
}

function base64Of(file: File): Promise<string> {
  return new Promise((resolve, reject) => {
    const reader = new FileReader();
    reader.onload = () => resolve(String(reader.result).replace(/^[^,]*,?/, ''));
    reader.onerror = () => reject(reader.error);
    reader.readAsDataURL(file);
  });
}
