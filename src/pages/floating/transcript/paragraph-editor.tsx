/*
 * Edits one paragraph in place, keeping the draft in the live state at every change so that it
 * survives a new mount of this component.
 */
import { clamp } from '#shared/base/clamp';
import type { TranscriptParagraph } from '#shared/interview/transcript-model';
import { t } from '#shared/text/i18n';
import { useLive } from '../live/live-context';
import type { ParagraphEdit } from '../live/state';
import { draftParagraph, endEditParagraph, fullText } from '../live/transcript';
import { EditField } from '../screen/edit-field';

/**
 * Sets the height of the field: 60 characters give 3 rows, 10 still get 2, and 200 stop at 6.
 */
const CHARACTERS_A_ROW = 24;

interface ParagraphEditorProps {
  paragraph: TranscriptParagraph;
  edit: ParagraphEdit;
  onEnd: () => void;
}

export function ParagraphEditor({ paragraph, edit, onEnd }: ParagraphEditorProps) {
  const live = useLive();
  // Sentences the edit doesn't cover stay out of the draft and are shown below it.
  const sentences = paragraph.sentences.filter(({ key }) => !edit.keys.includes(key));
  const saidSince = fullText({ ...paragraph, sentences });
  return (
    <EditField
      label={t('floating.transcript.editLabel')}
      initial={edit.draft}
      onChange={(text) => draftParagraph(live, text)}
      rowsFor={({ length }) => clamp(Math.ceil(length / CHARACTERS_A_ROW), 2, 6)}
      onEnd={(text) => {
        endEditParagraph(live, text);
        onEnd();
      }}
    >
      {saidSince && <div className="qv-cursor">{saidSince}</div>}
    </EditField>
  );
}
