import { fireEvent, render, screen } from '@testing-library/react';
import { beforeEach, expect, test } from 'vitest';
import { FakeCore } from '../frame/testing/fake-core';
import { ScreenshotOverlay } from './screenshot-overlay';
import { toolbarPlace } from './selection';

const RECT = { x: 10, y: 20, width: 100, height: 50 };

let core: FakeCore;

beforeEach(() => {
  core = new FakeCore();
  render(<ScreenshotOverlay />);
});

function drag(fromX: number, fromY: number, clientX: number, clientY: number): void {
  const page = screen.getByRole('main');
  fireEvent.mouseDown(page, { clientX: fromX, clientY: fromY });
  fireEvent.mouseMove(page, { clientX, clientY });
  fireEvent.mouseUp(page, { clientX, clientY });
}

const press = (key: string, on: Element = document.body) => fireEvent.keyDown(on, { key });
const button = (name: string) => screen.getByRole('button', { name });

test.each([
  ['downwards', [10, 20, 110, 70], RECT],
  ['upwards', [110, 70, 10, 20], RECT],
  ['beyond the edge', [110, 70, -40, -40], { x: 0, y: 0, width: 110, height: 70 }],
] as const)('a drag %s and Enter send the region', (_way, [x, y, toX, toY], rect) => {
  drag(x, y, toX, toY);
  press('Enter');
  expect(core.heard).toEqual([['screenshot:region-selected', rect]]);
});

test('a drag that is too small brings the hint back, and Enter sends nothing', () => {
  drag(10, 20, 14, 300);
  press('Enter');
  expect(screen.getByRole('heading').textContent).toContain('拖动鼠标选择题目区域');
  expect([screen.queryByRole('button'), core.heard]).toEqual([null, []]);
});

test('a region that waits for its confirmation stays as it is', () => {
  drag(10, 20, 110, 70);
  drag(200, 200, 400, 400);
  fireEvent.mouseDown(button('识别'));
  fireEvent.click(button('识别'));
  expect(core.heard).toEqual([['screenshot:region-selected', RECT]]);
});

test('Escape cancels in the middle of a drag, and Enter on the button that cancels sends no region', () => {
  fireEvent.mouseDown(screen.getByRole('main'));
  press('Escape');
  drag(10, 20, 110, 70);
  press('Enter', button('取消'));
  fireEvent.click(button('取消'));
  expect(core.heard).toEqual([['screenshot:cancel-selection'], ['screenshot:cancel-selection']]);
});

test.each([
  [RECT, { left: 118, top: 78 }],
  [
    { x: 500, y: 400, width: 290, height: 190 },
    { left: 660, top: 360 },
  ],
  [
    { x: 0, y: 0, width: 800, height: 600 },
    { left: 670, top: 8 },
  ],
])('the toolbar of %j stays on the display', (rect, place) => {
  expect(toolbarPlace(rect, { width: 800, height: 600 })).toEqual(place);
});
