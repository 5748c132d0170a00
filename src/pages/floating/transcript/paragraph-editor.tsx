import { clamp } from '#shared/clamp';
import type { TranscriptParagraph } from '#shared/interview/transcript-model';
import { t } from '#shared/text/i18n';
import { useLive } from '../live/live-context';
import { endEditParagraph, fullText } from '../live/transcript';
import { EditField } from '../screen/edit-field';

const CHARACTERS_A_ROW = 24;

interface ParagraphEditorProps {
  paragraph: TranscriptParagraph;
  began: { keys: readonly string[]; text: string };
  onEnd: () => void;
}

export function ParagraphEditor({ paragraph, began, onEnd }: ParagraphEditorProps) {
  const live = useLive();
  const sentences = paragraph.sentences.filter(({ key }) => !began.keys.includes(key));
  const saidSince = fullText({ ...paragraph, sentences });
  return (
    <EditField
      label={t('floating.transcript.editLabel')}
      initial={began.text}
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
