/*
 * Shows answers in three fixed states: one still streaming, one to a choice question, and one
 * built from experience blocks.
 */
import { ExperienceBlocksView } from '../answer/experience-blocks';
import { MemoMarkdown } from '../answer/memo-markdown';
import { Card } from '../card';
import { FieldRow } from '../field';
import { Section } from '../page';

/**
 * Breaks off inside an open bold mark, so that complete={false} has unfinished Markdown to deal
 * with.
 */
const STREAMING = `只渲染看得见的几十行，展开后再补量高度。

1. **虚拟列表**：只挂载可视区和上下各 5 行
2. **动态高度**：用 \`ResizeObserver\` 量真实高度

\`\`\`ts
const rows = useMemo(() => visibleRows(offsets, scrollTop), [offsets, scrollTop]);
\`\`\`

上线后稳定在 **60 帧`;

/**
 * Backslashes are doubled because a template literal uses up one: \\( reaches the renderer as \(.
 */
const CHOICE = `答案：B、D——两者都是 \\(O(n \\log n)\\)

\\[T(n) = 2T(n/2) + O(n)\\]

| 算法 | 最坏 | 稳定 |
|---|---|---|
| 归并排序 | \\(n \\log n\\) | 是 |
| 堆排序 | \\(n \\log n\\) | 否 |`;

const EXPERIENCE = `【本人经历】以下内容直接摘自你的简历和已确认资料，未做扩写。

简历记载：
拆分首屏代码包，首屏时间由 4.0 秒降至 1.6 秒。

待核对（性能优化复盘）：
先用性能面板找到最慢的三个接口。`;

export function AnswerSamples() {
  return (
    <Section title="回答">
      <FieldRow>
        <Card>
          <MemoMarkdown content={STREAMING} complete={false} cursor />
        </Card>
        <Card>
          <MemoMarkdown content={CHOICE} choice />
        </Card>
      </FieldRow>
      <Card>
        <ExperienceBlocksView text={EXPERIENCE} />
      </Card>
    </Section>
  );
}
