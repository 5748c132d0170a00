import { type SVGProps, useId } from 'react';

/** Every id in a drawing begins with this, so that each copy on a page can have its own. */
const ID_PLACEHOLDER = /__QV__/g;

interface InlineArtProps extends Omit<SVGProps<SVGSVGElement>, 'dangerouslySetInnerHTML'> {
  /** A fragment of our own drawings, for a canvas of 512 by 512 units. */
  art: string;
  size: number;
  idPrefix: string;
}

export function InlineArt({ art, size, idPrefix, style, ...rest }: InlineArtProps) {
  const markup = art.replace(ID_PLACEHOLDER, `${idPrefix}${useId()}`);
  return (
    <svg
      {...rest}
      viewBox="0 0 512 512"
      width={size}
      height={size}
      focusable="false"
      style={{ flexShrink: 0, ...style }}
      // biome-ignore lint/security/noDangerouslySetInnerHtml: the drawings are constants of ours.
      dangerouslySetInnerHTML={{ __html: markup }}
    />
  );
}
