import { CloseOutlined } from '@ant-design/icons';
import { Button, Input } from 'antd';
import { type FormEvent, useState } from 'react';
import { t } from '#shared/text/i18n';
import { Chip } from '../../frame/widgets/chips';
import { Note } from '../../frame/widgets/note';
import { SettingRow } from '../../frame/widgets/setting-row';

const MAX_PHRASES = 30;
const MAX_PHRASE_LENGTH = 40;

interface PhraseListEditorProps {
  title: string;
  placeholder: string;
  phrases: readonly string[];
  defaultPhrases: readonly string[];
  onChange: (phrases: string[]) => void;
}

export function PhraseListEditor(props: PhraseListEditorProps) {
  const { title, placeholder, phrases, defaultPhrases, onChange } = props;
  const [typed, setTyped] = useState('');
  const phrase = typed.trim();

  // As a form, it isn't sent by the Enter with which an input method ends a word.
  function add(event: FormEvent): void {
    event.preventDefault();
    if (!phrases.includes(phrase)) {
      if (phrase === '' || phrases.length >= MAX_PHRASES) return;
      onChange([...phrases, phrase]);
    }
    setTyped('');
  }

  const editor = (
    <div className="qv-phrases">
      <div className="qv-chips">
        {phrases.map((one) => (
          <Chip
            key={one}
            aria-label={t('settings.phrases.remove', { phrase: one })}
            onClick={() => onChange(phrases.filter((other) => other !== one))}
          >
            <span>{one}</span>
            <CloseOutlined aria-hidden />
          </Chip>
        ))}
        {phrases.length === 0 && <Note>{t('settings.phrases.empty')}</Note>}
      </div>
      <form onSubmit={add}>
        <Input
          aria-label={title}
          placeholder={placeholder}
          maxLength={MAX_PHRASE_LENGTH}
          value={typed}
          onChange={({ target }) => setTyped(target.value)}
        />
        <Button htmlType="submit" disabled={phrase === ''}>
          {t('settings.phrases.add')}
        </Button>
      </form>
    </div>
  );
  return (
    <SettingRow aria-label={title} title={title} below={editor}>
      <Button type="text" size="small" onClick={() => onChange([...defaultPhrases])}>
        {t('settings.resetDefault')}
      </Button>
    </SettingRow>
  );
}
