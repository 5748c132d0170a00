/*
 * Plays whole quits against QuitRequests with a fake clock and a made-up interview and form.
 * Questions, attempts to end and departures are written in order into one story, which the tests
 * compare, so a step that is missing, doubled or out of place shows up. A question stays open
 * until the test answers it, which lets other requests arrive in between.
 */
import { expect, test } from 'vitest';
import { Signal } from '#shared/base/signal';
import { FakeClock } from '#shared/time/testing/fake-clock';
import { QuitRequests } from './quit-request';

/** An interview, the user who is asked about it, and what happens to the application. */
function desk({ interview = true, canEnd = true, form = false } = {}) {
  const clock = new FakeClock();
  const changed = new Signal<boolean>('');
  const story: string[] = [];
  let active = interview;
  // Settles the latest question only, so a test has to answer one before the next is asked.
  let answer: (end: boolean) => void = () => {};
  const ask = (question: string): Promise<boolean> => {
    story.push(question);
    return new Promise((resolve) => {
      answer = resolve;
    });
  };
  const requests = new QuitRequests(
    {
      isActive: () => active,
      onChange: (listener) => changed.on(listener),
      confirmEnd: () => ask('asked'),
      beginEnd: () => {
        story.push('ending');
        return canEnd;
      },
    },
    { isOpen: () => form, confirmLoss: () => ask('asked about the form') },
    clock,
  );
  return {
    story,
    clock,
    // Not awaited, because the request stays open until the question is answered and the interview
    // has ended.
    quit: () => void requests.request(() => story.push('quit')),
    install: () => void requests.request(() => story.push('install')),
    quitFromDock: () =>
      void requests.mayLoseForm().then((may) => story.push(may ? 'quit' : 'stay')),
    answer: async (end: boolean) => {
      answer(end);
      // Moves no time, but lets the code that waited for the answer run on before the test looks
      // at the story.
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

// A refusal also has to free the way for the next request, or the second quit would be ignored.
test('an interview that the user goes on with is not touched, and he is asked again next time', async () => {
  const { story, quit, answer } = desk();
  quit();
  await answer(false);
  quit();
  expect(story).toEqual(['asked', 'asked']);
});

test('after a yes the end is tried until it succeeds, then the application quits', async () => {
  const { story, clock, quit, answer, interviewEnds } = desk();
  quit();
  quit();
  await answer(true);
  await clock.advance(2500);
  quit();
  // One attempt comes at once and the others after 1000 and 2000 ms. The quits made while asking
  // and while ending add nothing.
  expect(story).toEqual(['asked', 'ending', 'ending', 'ending']);

  await interviewEnds();
  expect(story.slice(4)).toEqual(['quit']);
  // Neither the retry nor the time limit may leave a timer behind.
  expect(clock.waiting).toBe(0);
});

test('an interview that does not end holds the quit for ten seconds', async () => {
  const { story, clock, quit, answer } = desk();
  quit();
  await answer(true);
  await clock.advance(9999);
  // A set, because how often the end was tried doesn't matter here, only that nothing has quit one
  // millisecond before the limit.
  expect(new Set(story)).toEqual(new Set(['asked', 'ending']));
  await clock.advance(1);
  expect(story.at(-1)).toBe('quit');
  expect(clock.waiting).toBe(0);
});

test('an unsaved form is asked about once, before the interview ends', async () => {
  const { story, quit, quitFromDock, answer, interviewEnds } = desk({ form: true });
  quit();
  await answer(true);
  // Comes while the form's question is open, so it is turned down without a second question.
  quitFromDock();
  await answer(false);
  expect(story).toEqual(['asked', 'asked about the form', 'stay']);

  quit();
  await answer(true);
  await answer(true);
  await interviewEnds();
  expect(story.slice(3)).toEqual(['asked', 'asked about the form', 'ending', 'quit']);
});

// The interview is live here too, yet it is neither asked about nor ended.
test.each([true, false])('from the dock only an unsaved form is asked about: %s', async (loses) => {
  const { story, quitFromDock, answer } = desk({ form: true });
  quitFromDock();
  await answer(loses);
  expect(story).toEqual(['asked about the form', loses ? 'quit' : 'stay']);
});

test('nothing is waited for when nobody can end the interview, or it is over already', async () => {
  const crashed = desk({ canEnd: false });
  crashed.quit();
  await crashed.answer(true);
  expect(crashed.story).toEqual(['asked', 'ending', 'quit']);

  // The interview ends while its question still stands, so the yes finds nothing left to end.
  const over = desk();
  over.quit();
  await over.interviewEnds();
  await over.answer(true);
  expect(over.story).toEqual(['asked', 'quit']);
});

// Here leaving returns and the application lives on. The request must count as finished by then,
// so that the next quit goes through.
test('an update that did not install leaves an application that can be quit', async () => {
  const { story, install, quit, answer, interviewEnds } = desk();
  install();
  await answer(true);
  await interviewEnds();
  quit();
  expect(story).toEqual(['asked', 'ending', 'install', 'quit']);
});
