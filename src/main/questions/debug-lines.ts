import type { TurnCommand } from '#shared/questions/turn/records';
import type { SpokenSentence } from '#shared/recognition/transcript-event';

/** In just this form, which the sink of a packaged build replaces by the length of the words. */
const words = (text: string): string => `text=${JSON.stringify(text)}`;

export function describeSentence(sentence: SpokenSentence): string {
  const { key, beginMs, endMs, asr, recovered, text } = sentence;
  const timing = asr ? ` asr=${asr.session}:${asr.beginMs}-${asr.endMs}` : '';
  const origin = recovered ? ' recovered' : '';
  return `sentence key=${key} fwd=${beginMs}-${endMs}${timing}${origin} ${words(text)}`;
}

export function describeCommand(command: TurnCommand): string {
  switch (command.type) {
    case 'commit': {
      const { round, path, keys, text } = command;
      return `commit round=${round} path=${path} keys=${keys} ${words(text)}`;
    }
    case 'update-question':
    case 'regenerate':
      return `${command.type} round=${command.round} ${words(command.text)}`;
    case 'followed-up':
      return `followed-up round=${command.round}`;
    case 'candidate':
    case 'detect':
      return `${command.type} keys=${command.keys} ${words(command.text)}`;
    case 'candidate-cleared':
      return `candidate-cleared reason=${command.reason} keys=${command.keys}`;
  }
}
