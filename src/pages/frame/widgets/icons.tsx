import Icon from '@ant-design/icons';
import type { ComponentProps } from 'react';

/** Icons that the kit's own set lacks, drawn on its grid and coloured like them by the text. */

type IconProps = Omit<ComponentProps<typeof Icon>, 'component'>;

/** One large and one small sparkle: made by a machine. */
const Sparkles = () => (
  <svg viewBox="0 0 1024 1024" width="1em" height="1em" fill="currentColor" aria-hidden="true">
    <path d="M416 128c36 220 108 292 328 328-220 36-292 108-328 328-36-220-108-292-328-328 220-36 292-108 328-328z" />
    <path d="M776 608c18 110 54 146 164 164-110 18-146 54-164 164-18-110-54-146-164-164 110-18 146-54 164-164z" />
  </svg>
);

export const AigcIcon = (props: IconProps) => <Icon component={Sparkles} {...props} />;
