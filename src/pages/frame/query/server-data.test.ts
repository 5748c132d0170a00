import { expect, onTestFinished, test } from 'vitest';
import { signIn } from '../testing/sign-in';
import { startServerData } from './server-data';

test('a résumé that waits to be tailored is forgotten with its owner, and no sooner', () => {
  signIn('lin');
  onTestFinished(startServerData());
  sessionStorage.setItem('qv.jobs.pending-tailor', 'a résumé');
  signIn('lin');
  expect(sessionStorage.length).toBe(1);
  signIn('zhou');
  expect(sessionStorage.length).toBe(0);
});
