import { createElement, type ReactNode } from 'react';
import { type HostPlace, useHostsAt } from './areas';

type Around = Extract<HostPlace, `around ${string}`>;

/** Whatever the areas put in this place, side by side. */
export function Hosts({ at }: { at: Exclude<HostPlace, Around> }) {
  // biome-ignore lint/suspicious/noArrayIndexKey: a window's hosts never change
  return useHostsAt(at).map(({ Component }, index) => <Component key={index} />);
}

/** Whatever the areas put around the children, the first one outermost. */
export function HostsAround({ at, children }: { at: Around; children: ReactNode }) {
  return useHostsAt(at).reduceRight<ReactNode>(
    (inner, { Component }) => createElement(Component, null, inner),
    children,
  );
}
