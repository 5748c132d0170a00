import { IdcardOutlined } from '@ant-design/icons';
import { type ExperienceBlock, splitExperienceBlocks } from '#shared/knowledge/own-experience';
import { boldPieces } from '#shared/text/bold-words';
import './answer-text.css';

/** An answer from the user's own résumé and facts, with what it quotes in boxes. */
export function ExperienceBlocksView({ text }: { text: string }) {
  const blocks = splitExperienceBlocks(text);
  const hasSections = blocks.some((block) => 'heading' in block);
  return (
    <div className="qv-experience">
      {blocks.map((block, index) => (
        // biome-ignore lint/suspicious/noArrayIndexKey: the text is finished
        <Block key={index} block={block} hasSections={hasSections} />
      ))}
    </div>
  );
}

function Block({ block, hasSections }: { block: ExperienceBlock; hasSections: boolean }) {
  if ('heading' in block) {
    return (
      <div className="qv-experience-section" data-kind={block.kind}>
        <div className="qv-experience-heading">{block.heading}</div>
        <PlainText text={block.body} />
      </div>
    );
  }
  const text = <PlainText text={block.text} />;
  if (block.kind === 'plain' || !hasSections) return <p>{text}</p>;
  return (
    <p className="qv-experience-lead">
      <IdcardOutlined aria-hidden />
      <span>{text}</span>
    </p>
  );
}

/** Text that keeps its bold words, and is no Markdown otherwise: what it quotes stays as it is. */
export function PlainText({ text }: { text: string }) {
  return boldPieces(text).map((words, index) =>
    // biome-ignore lint/suspicious/noArrayIndexKey: the text is finished
    index % 2 === 1 ? <strong key={index}>{words}</strong> : words,
  );
}
