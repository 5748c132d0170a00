import { memo } from 'react';
import Markdown, { type Components } from 'react-markdown';
import rehypeKatex from 'rehype-katex';
import remarkGfm from 'remark-gfm';
import remarkMath from 'remark-math';
import {
  hasMathDelimiters,
  KATEX_OPTIONS,
  normalizeMathDelimiters,
} from '#shared/interview/answer-math';
import { parseChoiceAnswer } from '#shared/interview/choice-answer';
import { AnswerCodeBlock } from './answer-code-block';
import { remarkLineBreaks } from './line-breaks';
import { markdownBlocks, withStuckMarksAsText } from './markdown-blocks';
import { openCode } from './open-code';
import { remarkOpenFormula } from './open-formula';
import { parserExtension } from './parser-extension';
import { rehypeReadableFormulas } from './readable-formulas';
import { starMarks } from './star-marks';
import { readableTables } from './tables';
import { underscoredNames } from './underscored-names';
import 'katex/dist/katex.min.css';
import './answer-text.css';

/** An answer is a model's text: it leads nowhere and loads nothing. */
const ELEMENTS: Components = {
  a: ({ children }) => children,
  img: ({ alt }) => alt && `[${alt}]`,
  code: AnswerCodeBlock,
  table: ({ children }) => (
    <div className="qv-answer-table">
      <table>{children}</table>
    </div>
  ),
};

/** A tag belongs to what an answer says: "List<String>", or "<script> 会阻塞解析". */
const remarkHtmlAsText = parserExtension({ disable: { null: ['htmlFlow', 'htmlText'] } });

/** Addresses aren't links here, and the parser would take one to reach up to the next blank. */
const remarkAddressesAsText = parserExtension({
  disable: { null: ['protocolAutolink', 'wwwAutolink', 'emailAutolink'] },
});

/** A dash below a line begins a list, or parts the text. Otherwise it would make the line a heading. */
const remarkDashesApart = parserExtension({ disable: { null: ['setextUnderline'] } });

/** "[注意]: 加锁" is a line of the answer, and not the address of a link. */
const remarkNotesAsText = parserExtension({
  disable: { null: ['definition', 'gfmFootnoteDefinition'] },
});

/**
 * What ends a text that grows, and says nothing yet: a mark that may begin an item, a heading or bold
 * words, the line below a table's first row, or the address of a link.
 */
const UNDECIDED = /(?:^|\n)(?:[ \t>]|[-*+] )*(?:\d+[.)]?|[*#`]+|\|[|: -]*)[ \t]*$|(?<=\])\(h\S*$/;

interface MemoMarkdownProps {
  content: string;
  /** Its first line may answer a multiple-choice question. */
  choice?: boolean;
  /** False while it streams. */
  complete?: boolean;
  /** A blinking mark behind the last word. */
  cursor?: boolean;
}

/** The text of an answer, in the size and line height of whatever stands around it. */
export const MemoMarkdown = memo(function MemoMarkdown(props: MemoMarkdownProps) {
  const { content, choice = false, complete = true, cursor = false } = props;
  const header = choice ? parseChoiceAnswer(content, complete) : null;
  const body = header?.rest ?? content;
  const written = complete ? body : body.replace(UNDECIDED, '');
  const blocks = markdownBlocks(normalizeMathDelimiters(written, !complete, true));
  return (
    <div className="qv-answer-text" data-complete={complete} data-cursor={cursor}>
      {header && (
        <div className="qv-answer-choice">
          <span className="qv-answer-letters">{header.letters.join('、')}</span>
          <Block
            text={withStuckMarksAsText(normalizeMathDelimiters(header.reason, false, true))}
            growing={false}
          />
        </div>
      )}
      {blocks.map((text, index) => (
        <Block
          // biome-ignore lint/suspicious/noArrayIndexKey: an answer only grows at its end
          key={index}
          text={text}
          growing={!complete && index === blocks.length - 1}
        />
      ))}
    </div>
  );
});

const Block = memo(function Block({ text, growing }: { text: string; growing: boolean }) {
  const tables = readableTables(text, growing);
  const growsAt = growing ? tables.end : undefined;
  return (
    <Markdown
      components={ELEMENTS}
      remarkPlugins={[
        // A single tilde or dollar is a range or a price: "3~5 年", "$20".
        [remarkGfm, { singleTilde: false }],
        [remarkMath, { singleDollarTextMath: false }],
        remarkHtmlAsText,
        remarkAddressesAsText,
        remarkDashesApart,
        remarkNotesAsText,
        underscoredNames,
        starMarks(growsAt),
        openCode(growsAt),
        ...(growing ? [remarkOpenFormula] : []),
        remarkLineBreaks,
      ]}
      rehypePlugins={
        hasMathDelimiters(text) ? [rehypeReadableFormulas, [rehypeKatex, KATEX_OPTIONS]] : []
      }
    >
      {tables.text}
    </Markdown>
  );
});
