import { expect, test } from 'vitest';
import { Signal } from '#shared/base/signal';
import { FakeClock } from '#shared/time/testing/fake-clock';
import { QuitRequests } from './quit-request';

/** An interview, the user who is asked about it, and what happens to the application. */
function desk({ interview = true, canEnd = true } = {}) {
  const clock = new FakeClock();
  const changed = new Signal<boolean>('');
  const story: string[] = [];
  let active = interview;
  let answer: (end: boolean) => void = () => {};
  const requests = new QuitRequests(
    {
      isActive: () => active,
      onChange: (listener) => changed.on(listener),
      confirmEnd: () => {
        story.push('asked');
        return new Promise((resolve) => {
          answer = resolve;
        });
      },
      beginEnd: () => {
        story.push('ending');
        return canEnd;
      },
    },
    clock,
  );
  return {
    story,
    clock,
    quit: () => void requests.request(() => story.push('quit')),
    install: () => void requests.request(() => story.push('install')),
    answer: async (end: boolean) => {
      answer(end);
      await clock.advance(0);
    },
    interviewEnds: async () => {
      active = false;
      changed.raise(false);
      await clock.advance(0);
    },
  };
}

test('without an interview the application quits at once', () => {
  const { story, quit } = desk({ interview: false });
  quit();
  expect(story).toEqual(['quit']);
});

test('an interview that the user goes on with is not touched, and he is asked again next time', async () => {
  const { story, quit, answer } = desk();
  quit();
  await answer(false);
  quit();
  expect(story).toEqual(['asked', 'asked']);
});

test('after a yes the interview ends in good order, then the application quits', async () => {
  const { story, clock, quit, answer, interviewEnds } = desk();
  quit();
  quit();
  await answer(true);
  await clock.advance(3000);
  quit();
  expect(story).toEqual(['asked', 'ending']);

  await interviewEnds();
  expect(story).toEqual(['asked', 'ending', 'quit']);
  expect(clock.waiting).toBe(0);
});

test('an interview that does not end holds the quit for ten seconds', async () => {
  const { story, clock, quit, answer } = desk();
  quit();
  await answer(true);
  await clock.advance(9999);
  expect(story).toEqual(['asked', 'ending']);
  await clock.advance(1);
  expect(story).toEqual(['asked', 'ending', 'quit']);
});

test('nothing is waited for when nobody can end the interview, or it is over already', async () => {
  const crashed = desk({ canEnd: false });
  crashed.quit();
  await crashed.answer(true);
  expect(crashed.story).toEqual(['asked', 'ending', 'quit']);

  const over = desk();
  over.quit();
  await over.interviewEnds();
  await over.answer(true);
  expect(over.story).toEqual(['asked', 'quit']);
});

test('an update that did not install leaves an application that can be quit', async () => {
  const { story, install, quit, answer, interviewEnds } = desk();
  install();
  await answer(true);
  await interviewEnds();
  quit();
  expect(story).toEqual(['asked', 'ending', 'install', 'quit']);
});
