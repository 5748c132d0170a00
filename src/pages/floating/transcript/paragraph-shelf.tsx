import { WarningOutlined } from '@ant-design/icons';
import { Fragment, memo, useEffect, useRef, useState } from 'react';
import { gapLabel } from '#shared/interview/stt-copy';
import type { TranscriptMark, TranscriptParagraph } from '#shared/interview/transcript-model';
import { useLiveState } from '../live/live-context';
import { rowRole } from '../screen/list-roles';
import { type ListActions, ParagraphItem } from './paragraph-item';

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
 * A run of paragraphs. Far from view it is an empty box of the same height, so the third hour of an
 * interview has no more elements to lay out than its third minute.
 */
export const ParagraphShelf = memo(function ParagraphShelf(props: ShelfProps) {
  const { paragraphs, isInUse, tabStop, list } = props;
  const hidden = useLiveState(({ transcript }) => transcript.hidden);
  const shelf = useRef<HTMLDivElement>(null);
  const [emptyHeight, setEmptyHeight] = useState<number>();

  useEffect(() => {
    const element = shelf.current;
    if (!element || isInUse) return;
    const observer = new IntersectionObserver(
      (entries) => {
        const entry = entries.at(-1);
        setEmptyHeight(entry?.isIntersecting ? undefined : entry?.boundingClientRect.height);
      },
      { root: element.closest('.qv-transcript-scroller'), rootMargin: NEAR },
    );
    observer.observe(element);
    return () => {
      observer.disconnect();
      setEmptyHeight(undefined);
    };
  }, [isInUse]);

  if (emptyHeight !== undefined && !isInUse)
    return <div ref={shelf} style={{ height: emptyHeight }} />;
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
