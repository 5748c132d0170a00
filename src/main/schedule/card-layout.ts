import type { Rectangle } from 'electron';

export const CARD_SIZE = { width: 368, height: 196 } as const;

const MARGIN = 16;
const GAP = 10;

/** Cards pile up in the bottom right corner; place 0 is the lowest. */
export function cardBounds(area: Rectangle, place: number): Rectangle {
  const { width, height } = CARD_SIZE;
  return {
    x: Math.round(area.x + area.width - width - MARGIN),
    y: Math.round(area.y + area.height - MARGIN - height - place * (height + GAP)),
    ...CARD_SIZE,
  };
}
