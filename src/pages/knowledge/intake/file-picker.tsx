/*
 * Shows the chosen file and opens the browser's file dialog through a hidden input that the
 * visible button clicks. The file itself is held by the caller and comes back in as a prop.
 */
import { FileTextOutlined } from '@ant-design/icons';
import { Button } from 'antd';
import { useRef } from 'react';
import { t } from '#shared/text/i18n';
import { Card } from '../../frame/widgets/card';
import { RowMark } from '../../frame/widgets/list';

interface FilePickerProps {
  file: File | undefined;
  disabled: boolean;
  onPick(file: File | undefined): void;
}

/**
 * The size is given in units of 1024 bytes with one decimal, so 1536 bytes read as "1.5 KB".
 */
export function FilePicker({ file, disabled, onPick }: FilePickerProps) {
  const input = useRef<HTMLInputElement>(null);
  const label = t('knowledge.intake.chooseFile');
  return (
    <Card variant="dashed" className="qv-intake-file">
      <RowMark icon={<FileTextOutlined />} tone={file ? 'info' : 'neutral'} />
      <p role="status">
        {file && (
          <>
            <strong>{file.name}</strong>
            {` · ${(file.size / 1024).toFixed(1)} KB`}
          </>
        )}
      </p>
      <Button autoFocus disabled={disabled} onClick={() => input.current?.click()}>
        {label}
      </Button>
      <p className="qv-knowledge-quiet">{t('knowledge.intake.fileHint')}</p>
      <input
        ref={input}
        type="file"
        hidden
        accept=".txt,.md,.pdf,.docx"
        aria-label={label}
        disabled={disabled}
        onChange={({ target }) => {
          // Must come before the reset, which also empties the input's file list. With nothing
          // chosen, it passes undefined on.
          onPick(target.files?.[0]);
          // Else a file that was corrected on the disk could not be picked again.
          target.value = '';
        }}
      />
    </Card>
  );
}
