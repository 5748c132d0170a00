import { EventEmitter } from 'node:events';
import { existsSync, mkdtempSync, readFileSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import type { BrowserWindow } from 'electron';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { FakeClock } from '#shared/time/testing/fake-clock';
import { initialFloatingBounds, rememberPlacement } from './floating-placement';

const machine = vi.hoisted(() => ({ userData: '', displayId: 7 }));

vi.mock('electron', () => {
  const display = {
    get id() {
      return machine.displayId;
    },
    bounds: { x: 0, y: 0, width: 1440, height: 900 },
    workArea: { x: 0, y: 25, width: 1440, height: 875 },
  };
  return {
    app: { getPath: () => machine.userData },
    screen: {
      getAllDisplays: () => [display],
      getDisplayMatching: () => display,
      getDisplayNearestPoint: () => display,
      getCursorScreenPoint: () => ({ x: 0, y: 0 }),
    },
  };
});

beforeEach(() => {
  machine.userData = mkdtempSync(join(tmpdir(), 'placement-'));
  machine.displayId = 7;
});
afterEach(() => rmSync(machine.userData, { recursive: true }));

const file = () => join(machine.userData, 'floating-placement.json');
const firstPlace = { x: 700, y: 65, width: 720, height: 560 };

class Floating extends EventEmitter {
  minimized = false;
  bounds = { x: 0, y: 25, width: 700, height: 500 };
  isDestroyed = () => false;
  isMinimized = () => this.minimized;
  getBounds = () => this.bounds;

  move(x: number): void {
    this.bounds = { ...this.bounds, x };
    this.emit('moved');
  }
}

function open() {
  const floating = new Floating();
  const clock = new FakeClock();
  rememberPlacement(floating as unknown as BrowserWindow, clock);
  return { floating, clock };
}

test('the window opens again where it came to rest', async () => {
  const { floating, clock } = open();
  floating.move(100);
  await clock.advance(400);
  floating.move(200);
  await clock.advance(499);
  expect(existsSync(file())).toBe(false);

  await clock.advance(1);
  expect(readFileSync(file(), 'utf8')).toBe(
    '{"displayId":7,"x":200,"y":25,"width":700,"height":500,"displayBounds":{"x":0,"y":0,"width":1440,"height":900}}',
  );
  machine.displayId = 8;
  expect(initialFloatingBounds()).toEqual(floating.bounds);
});

test('a placement that an older release has left is read', () => {
  writeFileSync(file(), '{"displayId":7,"x":200,"y":25,"width":700,"height":500}');
  expect(initialFloatingBounds()).toEqual({ x: 200, y: 25, width: 700, height: 500 });
});

test('hiding saves at once, and a window on its way into the dock never', async () => {
  const { floating, clock } = open();
  floating.move(100);
  floating.emit('hide');
  expect(initialFloatingBounds().x).toBe(100);
  expect(clock.waiting).toBe(0);

  floating.minimized = true;
  floating.move(300);
  floating.emit('close');
  expect(initialFloatingBounds().x).toBe(100);
});

test.each([
  'not json',
  'null',
  '{"displayId":7,"x":0,"y":25,"width":0,"height":500}',
  '{"displayId":7,"x":"0","y":25,"width":700,"height":500}',
  '{"displayId":7,"y":25,"width":700,"height":500}',
])('a placement that reads %s counts as none', (text) => {
  writeFileSync(file(), text);
  expect(initialFloatingBounds()).toEqual(firstPlace);
});
