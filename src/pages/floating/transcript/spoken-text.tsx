import { memo } from 'react';
import { useLiveState } from '../live/live-context';
import { tokensOf } from './tokens';

/** Words that can be clicked into the question; their paragraph takes the clicks. */
export const SpokenText = memo(function SpokenText({ text }: { text: string }) {
  const tokens = tokensOf(text);
  // Only the words of this text are picked, so typing draws no other text again.
  const used = useLiveState(({ manualInput, manualInputFocused }) => {
    if (!manualInputFocused) return '';
    const written = manualInput.split(/\s+/);
    return written.filter((word) => word && text.includes(word)).join(' ');
  }).split(' ');
  return tokens.map((token, index) =>
    token.isWord ? (
      // biome-ignore lint/suspicious/noArrayIndexKey: a word is known by its place
      <span key={index} className="qv-transcript-word" data-used={used.includes(token.text)}>
        {token.text}
      </span>
    ) : (
      token.text
    ),
  );
});
