/*
 * Draws Markdown answers with MemoMarkdown and checks what a reader would get: the plain text, the
 * bold words, the parts of lists and tables, and the sources of formulas. Most cases go through
 * draw, which renders afresh and hands back its container, so a query finds nothing of an earlier
 * drawing. Growth is imitated by drawing longer and longer beginnings of one text with complete
 * set to false, and comparing each with what the finished text will say. boldIn and partsOf turn a
 * container into strings that stand beside the input in the tables of cases. The last test leaves
 * the component out and calls markdownBlocks itself.
 */
import { render } from '@testing-library/react';
import { expect, test } from 'vitest';
import { shortestRunMs } from '#shared/time/testing/shortest-run';
import { markdownBlocks } from './markdown-blocks';
import { MemoMarkdown } from './memo-markdown';

/**
 * The choice prop is set throughout, so even answers that choose nothing must come through it
 * unharmed.
 */
const draw = (content: string, complete = true) =>
  render(<MemoMarkdown content={content} complete={complete} choice />).container;

/**
 * Joined in the order of the page with the same "、" that the expected strings use. An answer
 * without bold words gives an empty string.
 */
const boldIn = (answer: Element) =>
  [...answer.querySelectorAll('strong')].map((words) => words.textContent).join('、');

test('an answer loads nothing and leads nowhere, and loses none of its characters', () => {
  // The picture leaves its description in brackets and the link its words, both without their
  // address. The tag, the single tildes and the two prices must stay letters, since Markdown
  // extensions could take them for HTML, deleted words or a formula.
  const answer = draw(
    '![架构图](https://a.test/x.png) [文档](https://a.test) List<String> <img src=x> 3~5 到 6~8 年 $5 $6',
  );
  expect(answer.querySelector('img, a')).toBeNull();
  expect(answer.textContent).toBe('[架构图] 文档 List<String> <img src=x> 3~5 到 6~8 年 $5 $6');
});

test.each([
  ['提升了**30%**的性能，降低了**50%**的成本', '30%、50%'],
  ['**缓存（Redis）**和**消息队列（Kafka）**的配合', '缓存（Redis）、消息队列（Kafka）'],
  ['**结论：**先做缓存，再做**分库分表**', '结论：、分库分表'],
  ['可用性**99.9%**SLA，**C#**SDK', '99.9%、C#'],
  ['<script> 会阻塞**解析**，放到末尾', '解析'],
  ['输入**https://a.test**并回车，访问http://localhost:80，看**监控**', 'https://a.test、监控'],
  ['**思路:**Redis做缓存，**兜底:**MySQL直接查', '思路:、兜底:'],
  ['QPS**≥5w**，P99**<50ms**，P95**30ms**，', '≥5w、<50ms、30ms'],
  ['Spring**@Transactional**注解，**自调用**会失效', '@Transactional、自调用'],
])('%j has only its marked words in bold, and had while it grew', (content, marked) => {
  // A star alone could still begin a list.
  for (let length = 2; length <= content.length; length++) {
    // Only the last length counts as complete. Before that, a mark whose other half is still to
    // come has to be drawn as if it were closed.
    const answer = draw(content.slice(0, length), length === content.length);
    // Stars are taken out wherever they stand, so half a closing mark may not show for a moment
    // either. A case with a star that belongs to its text can't stand in this table.
    expect(answer.textContent).toBe(content.slice(0, length).replaceAll('*', '').trimEnd());
    // What is bold so far must be a beginning of what is bold in the end: after "提升了**30" that may
    // be "30", which begins "30%、50%". Words that are bold for a while and plain later would fail
    // here.
    expect(marked).toMatch(new RegExp(`^${boldIn(answer)}`));
  }
  // The check in the loop also passes when nothing is bold, so the finished answer is compared for
  // equality.
  expect(boldIn(draw(content))).toBe(marked);
});

// The last column is the first bold text, code or heading, or undefined where there is none. Some
// texts turn on the second column: "先用**虚拟列" is bold while it grows, but keeps its two stars once
// it is complete. The line breaks around "扩容" are those between a list and its items.
test.each([
  ['一天 60*60*24 秒，`a*b`', true, '一天 60*60*24 秒，a*b', 'a*b'],
  ['GMV=流量*转化率*客单价', true, 'GMV=流量*转化率*客单价', undefined],
  ['O(n**2) **太慢**，n 是 10**5', true, 'O(n**2) 太慢，n 是 10**5', '太慢'],
  ['if __name__ == "__main__"，**重点**', true, 'if __name__ == "__main__"，重点', '重点'],
  ['**要点：**先拆包', true, '要点：先拆包', '要点：'],
  ['COUNT(*)、COUNT(*)，**指针 *p** 为空', true, 'COUNT(*)、COUNT(*)，指针 *p 为空', '指针 *p'],
  ['张**，138****1234，**脱敏**', true, '张**，138****1234，脱敏', '脱敏'],
  ['***重点***，*原因*', true, '重点，原因', '重点'],
  ['先用**虚拟列', false, '先用虚拟列', '虚拟列'],
  ['先用**虚拟列表*', false, '先用虚拟列表', '虚拟列表'],
  ['1. **扩容*', false, '\n扩容\n', '扩容'],
  ['先用 `useMe', false, '先用 useMe', 'useMe'],
  ['先**调用 `useMemo` 缓', false, '先调用 useMemo 缓', '调用 useMemo 缓'],
  ['f(**kwargs) 或 **扩容**，', false, 'f(**kwargs) 或 扩容，', '扩容'],
  ['我会：\n-', false, '我会：\n-', undefined],
  ['先用*', false, '先用', undefined],
  ['*args 是元组；*', false, '*args 是元组；', undefined],
  ['1. 扩容\n2', false, '\n扩容\n', undefined],
  ['见[文档](https://a', false, '见[文档]', undefined],
  ['算 2**10', false, '算 2**10', undefined],
  ['$$ 是进程号，$? 是', false, '$$ 是进程号，$? 是', undefined],
  ['把 $HOME\\bin 和 $', false, '把 $HOME\\bin 和 $', undefined],
  ['先用 ``useMe', true, '先用 ``useMe', undefined],
  ['先用**虚拟列', true, '先用**虚拟列', undefined],
  ['返回 int*, char*，`x`', true, '返回 int*, char*，x', 'x'],
  ["print('-'*20); print('='*20)", true, "print('-'*20); print('='*20)", undefined],
  ['好评率50%*2，退货率30%*3', true, '好评率50%*2，退货率30%*3', undefined],
  ['SELECT *, b.* FROM a, b', true, 'SELECT *, b.* FROM a, b', undefined],
  ['忽略 *.log 和 build/*.tmp', true, '忽略 *.log 和 build/*.tmp', undefined],
  ['*p = a*b，*q = c', true, '*p = a*b，*q = c', undefined],
  ['It was *great*. *（估算）*', true, 'It was great. （估算）', undefined],
  ['[注意]: 加锁', true, '[注意]: 加锁', undefined],
  ['[^1]: **出处**', true, '[^1]: 出处', '出处'],
  ['f(**kwargs)、g(**opts)', true, 'f(**kwargs)、g(**opts)', undefined],
])('%j, complete: %s', (content, complete, text, marked) => {
  const answer = draw(content, complete);
  expect(answer.textContent).toBe(text);
  // Headings are asked for because a lone "-" below words, as in "我会：\n-", would make them one in
  // Markdown.
  expect(answer.querySelector('strong, code, h2')?.textContent).toBe(marked);
});

test.each(['*', '_'])('fifty times %j beside each other are no marks', (sign) => {
  const line = `填 ${sign.repeat(50)}词${sign.repeat(50)} 完`;
  for (const complete of [false, true]) {
    const answer = draw(line, complete);
    // The whole line is compared, so all hundred signs must still be there, and none may have
    // become bold or italic.
    expect([answer.textContent, answer.querySelector('strong, em')]).toEqual([line, null]);
  }
});

/** What it consists of: "li 先止血 / 再定位" is an item of two lines. */
function partsOf(answer: Element): string[] {
  // Parts come in the order of the page, and one within another is listed twice: code in an item
  // gives "li 甲： / npm i" and then "pre npm i". A blank line within code shows as two slashes with
  // two spaces between them.
  return [...answer.querySelectorAll('h2, p, li, th, td, pre')].map((part) => {
    const name = part.closest('blockquote') ? 'quotation' : part.localName;
    return `${name} ${part.textContent.trim().replaceAll('\n', ' / ')}`;
  });
}

// Many cases go on below a list, a quotation or a table without a blank line, where Markdown would
// add the words to what stands above. Others put code into items. In "- ```sh\n  ls\n- 丙" the last
// line stands less far in than "ls", so it is the next item although the code was never closed. In
// the yaml case the first line of code isn't indented at all, so "- b" remains code.
test.each([
  ['- 简单\n**缺点**\n- 成本高\n所以选它', ['li 简单', 'p 缺点', 'li 成本高', 'p 所以选它']],
  ['> 您好\n> 我是甲\n这样开场', ['quotation 您好 / 我是甲', 'p 这样开场']],
  ['|甲|\n|-|\n|乙|\n用 `a|b`', ['th 甲', 'td 乙', 'p 用 a|b']],
  ['甲|乙\n-|-\n丙|丁\n完', ['th 甲', 'th 乙', 'td 丙', 'td 丁', 'p 完']],
  ['**方案**\n    - 快\n    - 省\n完', ['p 方案', 'li 快', 'li 省', 'p 完']],
  ['接着：\n4. 灰度\n   先 5%\n5. 监控', ['p 接着：', 'li 灰度 / 先 5%', 'li 监控']],
  ['1. 甲：\n   ```\nnpm i\n   ```\n2. 乙', ['li 甲： / npm i', 'pre npm i', 'li 乙']],
  ['1. ```sh\n   npm i\n```\n2. 乙', ['li npm i', 'pre npm i', 'li 乙']],
  [
    '- ```py\nif a:\n    |b|\n    |-|\n  ```\n乙',
    ['li if a: /     |b| /     |-|', 'pre if a: /     |b| /     |-|', 'p 乙'],
  ],
  ['1. ```yaml\n- a: 1\n- b\n```\n2. 乙', ['li - a: 1 / - b', 'pre - a: 1 / - b', 'li 乙']],
  ['- ```sh\n  ls\n- 丙', ['li ls', 'pre ls', 'li 丙']],
  ['```npm i```\n1. ```npm i```\n2. 乙\n丙', ['p npm i', 'li npm i', 'li 乙', 'p 丙']],
  ['- $$ 进程号\n- $! 上一个\n\n完', ['li $$ 进程号', 'li $! 上一个', 'p 完']],
  ['内容\n    ```\n    a\n    ```', ['p 内容', 'pre a']],
  ['如：\n\n    a:\n    - b\n\n    c\n完', ['p 如：', 'pre a: / - b /  / c', 'p 完']],
  ['|甲|\n|-|\n|学<br>问 `<br>` List<T>|', ['th 甲', 'td 学 / 问 <br> List<T>']],
  ['|甲|乙|\n|-|-|\n|`ps | grep`|查 `a \\| b`|', ['th 甲', 'th 乙', 'td ps | grep', 'td 查 a | b']],
  [
    '|| 是或：\n| 如 `a||b`\n2019. 毕业\n2023. 晋升',
    ['p || 是或： / | 如 a||b / 2019. 毕业 / 2023. 晋升'],
  ],
  ['```\n|`a|b`|\n- 甲\n乙\n```', ['pre |`a|b`| / - 甲 / 乙']],
])('%j consists of %j', (content, parts) => {
  expect(partsOf(draw(content))).toEqual(parts);
});

test.each(['1. ', '2)\t', '- ', '* ', '    + ', '> ', '>', '- > 1. '])(
  'a line that begins with fifty times %j is drawn as it is written, and nothing else changes',
  (mark) => {
    // Fifty is the least number of marks that STUCK in markdown-blocks.ts takes for text, so a
    // higher limit there would fail here.
    const line = `${mark.repeat(50)}词`;
    // The line stands once between two items and once in code that is never closed. In code it
    // must come through untouched, since a backslash put before its marks would be visible there.
    const parts = ['li 甲', `p ${line.trim()}`, 'li 乙', `pre ${line.trim()}`];
    for (const complete of [false, true]) {
      const answer = draw(`- 甲\n${line}\n- 乙\n\`\`\`\n${line}`, complete);
      expect(partsOf(answer)).toEqual(parts);
    }
    // Here the marks don't begin the line, but the reason behind a chosen letter. The letter
    // itself is in none of the elements that partsOf lists, so one paragraph is left.
    expect(partsOf(draw(`答案：B——${line}`))).toEqual([parts[1]]);
  },
);

test('an item has the number that stands before it, also in the next step', () => {
  const lists = draw(
    '一、需求\n1. 甲\n2. 乙\n二、方案\n1. 丙\n三、答案\n3. B\n7. D',
  ).querySelectorAll('ol');
  // Pairs of the first number and the count of items. "7. D" has a list of its own because 7 is
  // more than one above 3; in one list with "3. B" it would be counted as 4.
  expect([...lists].map(({ start, children }) => [start, children.length])).toEqual([
    [1, 2],
    [1, 1],
    [3, 1],
    [7, 1],
  ]);
});

test('each word of a growing table stands in its cell from the first on', () => {
  const table = '| **特性** | `a|b` |\n|:--|---|\n| 结构 | 快<br>省 |';
  for (let length = 1; length <= table.length; length++) {
    const answer = draw(table.slice(0, length), false);
    const cells = [...answer.querySelectorAll('th, td')].map((cell) => cell.textContent);
    // Equality means that no letter stands outside a cell, not even while the row of dashes is
    // still to come.
    expect(cells.join('')).toBe(answer.textContent);
    // The expected string is the finished table read cell by cell, with the line break that "<br>"
    // becomes. The pipe within code must not divide its cell.
    expect('特性a|b结构快\n省').toContain(answer.textContent);
  }
});

test.each([
  ['$$\\text{提升} = 100% = 10%$$', '提升=100%=10%'],
  ['\\[ \\text{d_model} = 5 \\]', 'd_model=5'],
  ['即：$$\\begin{align} a &= b \\end{align}$$', 'a=b'],
  ['\\[ a &= b \\]', 'a=b'],
  ['\\[ x = $30 + \\text{$5 或 $6} \\]', 'x=$30+$5或$6'],
  ['\\[ \\text{若 $0 \\le x_1$ 或 $\\frac{1}{x^{2}}$} \\]', '若0≤x1或x21'],
  ['\\[ \\textcolor{#f00}{x} \\]', 'x'],
  ['1. \\[\na\n+ b\n\\]\n2. 乙', 'a+b'],
])('the formula of %j is displayed whole', (content, drawn) => {
  const formula = draw(content).querySelector('.katex-display .katex-html');
  // KaTeX puts zero-width spaces into its drawing, which are removed along with other blanks. It
  // also writes the lower half of a fraction first, so one over x squared reads "x21", behind the
  // "x1或" of the words before it.
  expect(formula?.textContent.replace(/[\s\u200B]/g, '')).toBe(drawn);
});

// Pairs of a text and the TeX that reaches KaTeX, which may differ from what was written: pipes in
// a table arrive as "\\vert", and a dollar within a formula gets a backslash. An empty list means
// that the dollars are prices, shell variables or ends of patterns, and stay text.
test.each([
  ['$O(n \\log n)$、$n$ 个、the $k$th', ['O(n \\log n)', 'n', 'k']],
  ['**$x=5$**，$|S|$+$dp[i]$，$NPV$', ['x=5', '|S|', 'dp[i]', 'NPV']],
  ['$\\text{准确率} > 0$，CO$_2$、$FCF_t$(年)', ['\\text{准确率} > 0', '_2', 'FCF_t']],
  ['|甲|乙|\n|-|-|\n|$|x|$|\\[|y|\\]|', ['\\vert x\\vert ', '\\vert y\\vert ']],
  ['$ O(n) $、$ROI = \\frac{收益}{成本}$', ['O(n)', 'ROI = \\frac{收益}{成本}']],
  ['价格 $5，$P = \\$50$，$5\\$$；$ n $', ['P = \\$50', '5\\$ ', 'n']],
  ['是 \\(30$\\) 或 \\($5\\)，$QPS\\times RT$', ['30\\$ ', ' \\$5', 'QPS\\times RT']],
  ['$\\text{Na}^+$，3$\\times$3，H$_2$O', ['\\text{Na}^+', '\\times', '_2']],
  ['$利润 = 收入 - 成本$，$AB \\perp CD$', ['利润 = 收入 - 成本', 'AB \\perp CD']],
  ['$5 到 $10，5 $ - 10 $，5$-10$，a=$5，b=10$', []],
  ['echo $USER $SHELL，$user_id 是 8万$', []],
  ['|月付|人|年付|\n|-|-|-|\n| $ 49 | 5 | $ 499 |\n| 49 $ | 5 | 499 $ |', []],
  ['$20-$30，US$5，$5/月、$10/月，$5 a day, 10$ and 5$', []],
  ['$HOME/bin:$PATH，$a+$b，$(pwd)$(ls)，$user_id$', []],
  ['$HOME\\bin 和 $env:TEMP', []],
  ['^a$|^b$，(jpg$|png$)，`$x$`，\\$5 和 \\$6，$增长率$', []],
])('%j holds the formulas %j', (content, formulas) => {
  const drawn = [...draw(content).querySelectorAll('annotation')];
  expect(drawn.map((formula) => formula.textContent)).toEqual(formulas);
});

test('a choice leads with its letters; formulas and code are drawn as such', () => {
  const answer = draw(
    '答案：B——`sort` 是 \\(n\\)，**最低**\n是 \\(n^2\\)\n\n```java\nreturn 1;\n\n// 完\n```',
  );
  // The drawn formula is matched loosely, as its text holds both its source and its signs. The
  // pattern ends at "最低", so the second line must stand outside the choice.
  expect(answer.querySelector('.qv-answer-choice')?.textContent).toMatch(/^Bsort 是 .+，最低$/);
  const formulas = [...answer.querySelectorAll('.katex annotation')];
  expect(formulas.map((formula) => formula.textContent)).toEqual(['n', 'n^2']);
  expect(answer.querySelector('pre')?.textContent).toBe('return 1;\n\n// 完');
  // "java" is coloured by way of the grammar for "cpp", as NEAREST_GRAMMAR says.
  expect(answer.querySelector('.token.keyword')?.textContent).toBe('return');
});

test.each(['\\(a\\)\\(b\\)', '即$$a$$\\(b\\)', '\\(a\\)$$b$$', '即$$a$$$$b$$了'])(
  'the formulas that stand side by side in %j are two',
  (content) => {
    const formulas = [...draw(content).querySelectorAll('.katex annotation')];
    expect(formulas.map((formula) => formula.textContent)).toEqual(['a', 'b']);
  },
);

test.each([
  ['\\[\n', '\n\\]\n'],
  ['$$\n', '\n$$\n'],
  ['\\[', '\\]，'],
  ['$$', '$$\n'],
])('a formula between %j and %j shows its source until it is complete', (start, end) => {
  // The second line begins like a list item, which is why the loop below also looks for "li".
  const formula = '\\frac{a}{b}\n+ c';
  const content = `即\n${start}${formula}`;
  // Where the formula starts within the content: 4 behind "$$", so the first length drawn is 5 and
  // shows one character of the source.
  const beginning = content.length - formula.length;
  for (let length = beginning + 1; length <= content.length; length++) {
    const growing = draw(content.slice(0, length), false);
    expect(growing.textContent).toBe(`即\n${formula.slice(0, length - beginning)}`.trimEnd());
    // Half a formula such as "\\frac{a" would be an error to KaTeX, so it must not be handed over
    // yet.
    expect(growing.querySelector('.katex, .katex-error, li')).toBeNull();
  }
  // Still incomplete, yet the formula is drawn now: its closing mark decides, not the end of the
  // answer.
  const answer = draw(`${content}${end}其中 **x** 是`, false);
  expect(answer.querySelector('.katex-display annotation')?.textContent).toBe(formula);
  expect(answer.lastElementChild?.textContent).toMatch(/其中 x 是$/);
});

test('a word of unclosed code takes hardly longer than one of a plain text', () => {
  // The text gets longer with the number of the run, so runs with different numbers don't draw the
  // same text.
  const msFor = (text: string): number =>
    shortestRunMs((run) => draw(text + '词'.repeat(run), false));
  // Seven characters, 6000 times, make 42,000. The plain text is just as long, and comparing the
  // two keeps the speed of the machine out of the result.
  const words = '先删缓存再更新'.repeat(6000);
  // A token for each character would take twenty times as long.
  expect(msFor(`即 \`${words}`)).toBeLessThan(12 * msFor(`即 ${words}`));
});

test('a text is cut between its blocks, and never inside a list, code or a formula', () => {
  const blocks = [
    '开头\n\n1. 甲\n\n   接着\n\n2. 乙',
    '```\na\n\nb\n```',
    '$$\nx\n\ny\n$$',
    '$$z$$',
    '完',
  ];
  // The opening words and the list stay one piece, because an item behind a blank line goes on
  // with what is above. The blank lines between the pieces are gone from their ends, while those
  // inside the item, the code and the formula remain.
  expect(markdownBlocks(blocks.join('\n\n'))).toEqual(blocks);
});
