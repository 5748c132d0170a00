import { t } from '#shared/text/i18n';

/** A text may have been copied before, in either language. */
const KNOWN_SUFFIXES = ['（以上内容由 AI 生成）', '(The above content is AI-generated.)'];

/** What a machine wrote says so wherever it is pasted, and says it once. */
export function withAiSuffix(text: string, suffix = t('common.aigc.clipboardSuffix')): string {
  const body = text.trimEnd();
  const isMarked = [suffix, ...KNOWN_SUFFIXES].some((known) => body.endsWith(known));
  return !body || isMarked ? text : `${body}\n\n${suffix}`;
}

/** Whether the text reached the clipboard. Never fails. */
export async function copyAiGenerated(
  text: string,
  write: (text: string) => Promise<unknown>,
): Promise<boolean> {
  try {
    await write(withAiSuffix(text));
    return true;
  } catch {
    return false;
  }
}
