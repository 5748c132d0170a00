import { WarningOutlined } from '@ant-design/icons';
import { Fragment, memo, useEffect, useRef, useState } from 'react';
import { gapLabel } from '#shared/interview/stt-copy';
import type { TranscriptMark, TranscriptParagraph } from '#shared/interview/transcript-model';
import { useWindowEvent } from '../../frame/dom-events';
import { useLiveState } from '../live/live-context';
import { rowRole } from '../screen/list-roles';
import { type ListActions, ParagraphItem } from './paragraph-item';
import { paragraphLines } from './paragraph-view';

export const PARAGRAPHS_A_SHELF = 20;

/** A shelf is filled two screens before it is scrolled into view. */
const NEAR = '200% 0px';

interface ShelfProps {
  paragraphs: readonly TranscriptParagraph[];
  /** Its paragraphs stay on it wherever it is: new words arrive there, or somebody works there. */
  isInUse: boolean;
  tabStop: number | undefined;
  list: ListActions;
}

/**
 * A run of paragraphs. Far from view it is a box of the same height that holds their bare words, for
 * whoever copies them, so the third hour of an interview has hardly more to lay out than its third minute.
 */
export const ParagraphShelf = memo(function ParagraphShelf(props: ShelfProps) {
  const { paragraphs, tabStop, list } = props;
  const hidden = useLiveState(({ transcript }) => transcript.hidden);
  const shelf = useRef<HTMLDivElement>(null);
  const [bareHeight, setBareHeight] = useState<number>();
  const [holdsSelectionEnd, setHoldsSelectionEnd] = useState(false);
  const isInUse = props.isInUse || holdsSelectionEnd;

  // A selection loses the words at which it begins or ends if these are drawn anew.
  useWindowEvent(
    'selectionchange',
    () => {
      const { anchorNode = null, focusNode = null } = window.getSelection() ?? {};
      const ends = [anchorNode, focusNode];
      setHoldsSelectionEnd(ends.some((end) => shelf.current?.contains(end)));
    },
    { first: true },
  );

  useEffect(() => {
    const element = shelf.current;
    if (!element || isInUse) return;
    const observer = new IntersectionObserver(
      (entries) => {
        const entry = entries.at(-1);
        setBareHeight(entry?.isIntersecting ? undefined : entry?.boundingClientRect.height);
      },
      { root: element.closest('.qv-transcript-scroller'), rootMargin: NEAR },
    );
    observer.observe(element);
    return () => {
      observer.disconnect();
      setBareHeight(undefined);
    };
  }, [isInUse]);

  if (bareHeight !== undefined && !isInUse) {
    const lines = paragraphs.filter(({ id }) => !hidden.has(id)).flatMap(paragraphLines);
    // Of a height, an editor that takes the copied words would make blank lines.
    const style = { flex: `0 0 ${bareHeight}px` };
    return (
      <div ref={shelf} className="qv-transcript-bare" style={style} aria-hidden>
        {lines.map((line, index) => (
          // biome-ignore lint/suspicious/noArrayIndexKey: a line is known by its place
          <div key={index}>{line}</div>
        ))}
      </div>
    );
  }
  return (
    <div ref={shelf}>
      {paragraphs.map((paragraph) => (
        <Fragment key={paragraph.id}>
          {!hidden.has(paragraph.id) && (
            <ParagraphItem paragraph={paragraph} isTabStop={paragraph.id === tabStop} list={list} />
          )}
          <GapRows after={paragraph.id} />
        </Fragment>
      ))}
    </div>
  );
}, hasSameContent);

function hasSameContent(one: ShelfProps, other: ShelfProps): boolean {
  const isAlike = one.isInUse === other.isInUse && one.tabStop === other.tabStop;
  return (
    isAlike &&
    one.paragraphs.length === other.paragraphs.length &&
    one.paragraphs.every((paragraph, index) => paragraph === other.paragraphs[index])
  );
}

export const GapRows = memo(function GapRows({ after }: { after: number | undefined }) {
  const marks = useLiveState(({ transcript }) => transcript.model.marks);
  return marks
    .filter(({ afterParagraphId }) => afterParagraphId === after)
    .map((mark) => <GapRow key={mark.id} {...mark} />);
});

function GapRow({ seconds, reason }: TranscriptMark) {
  const listHasField = useLiveState(({ transcript }) => transcript.editing !== undefined);
  return (
    <div className="qv-transcript-gap" {...rowRole(listHasField, false)} aria-disabled>
      <WarningOutlined aria-hidden />
      {gapLabel(seconds, reason)}
    </div>
  );
}
