/** Ships among the program's resources. */
export const RELEASE_NOTES_FILE = 'release-notes.md';

const SECTION_START = /^##\s/m;
const HEADING = /^v?(\d+\.\d+\.\d+(?:-[\w.]+)?)\s*(?:\(([^)]*)\))?/i;
const BULLET = /^[-*•]\s+/;
/** Of any level: the notes of one release mostly use the third. */
const NOTES_HEADING = /^#{1,6}\s+(.+)/;

export interface ReleaseNotesEntry {
  version: string;
  date: string | null;
  markdown: string;
}

/** As much of Markdown as notes about a release use. */
export type NotesBlock =
  { kind: 'heading' | 'paragraph'; text: string } | { kind: 'list'; items: string[] };

/** The sections by their version. Of two with the same version the later counts. */
export function parseReleaseNotes(text: string): Map<string, ReleaseNotesEntry> {
  const entries = new Map<string, ReleaseNotesEntry>();
  for (const section of text.split(SECTION_START).slice(1)) {
    const [heading = '', ...lines] = section.split(/\r?\n/);
    const [, version, date] = HEADING.exec(heading.trim()) ?? [];
    if (!version) continue;
    entries.set(version, { version, date: date || null, markdown: lines.join('\n').trim() });
  }
  return entries;
}

export function notesBlocks(markdown: string): NotesBlock[] {
  const blocks: NotesBlock[] = [];
  let items: string[] | undefined;
  for (const line of markdown.split('\n').map((raw) => raw.trim())) {
    if (BULLET.test(line)) {
      if (!items) {
        items = [];
        blocks.push({ kind: 'list', items });
      }
      items.push(line.replace(BULLET, ''));
      continue;
    }
    items = undefined;
    const [, heading] = NOTES_HEADING.exec(line) ?? [];
    if (heading) blocks.push({ kind: 'heading', text: heading });
    else if (line) blocks.push({ kind: 'paragraph', text: line });
  }
  return blocks;
}

/** A reason is read as prose: each item of a list is a paragraph. */
export function reasonBlocks(markdown: string): NotesBlock[] {
  return notesBlocks(markdown).flatMap((block): NotesBlock[] =>
    block.kind === 'list' ? block.items.map((text) => ({ kind: 'paragraph', text })) : [block],
  );
}

export function listedChanges(markdown: string): string[] {
  return notesBlocks(markdown).flatMap((block) => (block.kind === 'list' ? block.items : []));
}
