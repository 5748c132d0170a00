import { Highlight, type PrismTheme } from 'prism-react-renderer';
import { type ComponentProps, Fragment } from 'react';

const ink = (name: string) => ({ color: `var(--qv-${name})` });

const CODE_TOKEN_STYLES: PrismTheme = {
  plain: {},
  styles: [
    {
      types: ['comment', 'prolog', 'doctype', 'cdata'],
      style: { ...ink('subtle'), fontStyle: 'italic' },
    },
    { types: ['punctuation', 'operator'], style: ink('muted') },
    { types: ['keyword', 'atrule', 'tag'], style: ink('listen') },
    {
      types: ['attr-name', 'builtin', 'class-name', 'function', 'property', 'selector'],
      style: ink('gold-text'),
    },
    { types: ['string', 'char', 'attr-value', 'regex', 'inserted', 'url'], style: ink('success') },
    { types: ['number', 'boolean', 'constant', 'symbol', 'deleted'], style: ink('danger') },
    { types: ['variable'], style: ink('text') },
    { types: ['important', 'bold'], style: { fontWeight: 'bold' } },
    { types: ['italic'], style: { fontStyle: 'italic' } },
  ],
};

/** Languages that the highlighter lacks, with a relative that reads nearly the same. */
const NEAREST_GRAMMAR = new Map([
  ['java', 'cpp'],
  ['csharp', 'cpp'],
  ['golang', 'go'],
  ['mysql', 'sql'],
]);

/** A table, a tree or boxes, drawn with letters: they mean something only beside those above and below. */
const DRAWING = /[│┃║├└┌╔╚↓▼]|^\s*[+|].*[+|]\s*$/m;

/** Code in an answer: coloured where it names its language. */
export function AnswerCodeBlock({ className = '', children }: ComponentProps<'code'>) {
  const language = /language-(\w+)/.exec(className)?.[1]?.toLowerCase();
  const isDrawing = DRAWING.test(String(children)) || undefined;
  if (!language || typeof children !== 'string') {
    return <code data-drawing={isDrawing}>{children}</code>;
  }
  return (
    <Highlight
      code={children.replace(/\n$/, '')}
      language={NEAREST_GRAMMAR.get(language) ?? language}
      theme={CODE_TOKEN_STYLES}
    >
      {({ tokens, getTokenProps }) => (
        <code data-drawing={isDrawing}>
          {tokens.map((line, row) => (
            // biome-ignore lint/suspicious/noArrayIndexKey: a line is known by its place
            <Fragment key={row}>
              {row > 0 && '\n'}
              {line.map(
                (token, column) =>
                  // biome-ignore lint/suspicious/noArrayIndexKey: and so is a token
                  !token.empty && <span key={column} {...getTokenProps({ token })} />,
              )}
            </Fragment>
          ))}
        </code>
      )}
    </Highlight>
  );
}
