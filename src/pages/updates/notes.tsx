// biome-ignore-all lint/suspicious/noArrayIndexKey: the lines of a text never change their order
import type { NotesBlock } from '#shared/updates/release-notes';
import './updates.css';

/** What a release brings, or why it is needed. It comes from outside, and shows as plain text. */
export function Notes({ blocks }: { blocks: readonly NotesBlock[] }) {
  return (
    <div className="qv-update-notes">
      {blocks.map((block, at) => (
        <Block key={at} {...block} />
      ))}
    </div>
  );
}

function Block(block: NotesBlock) {
  if (block.kind !== 'list') {
    return block.kind === 'heading' ? <h3>{block.text}</h3> : <p>{block.text}</p>;
  }
  return (
    <ul>
      {block.items.map((item, at) => (
        <li key={at}>{item}</li>
      ))}
    </ul>
  );
}
