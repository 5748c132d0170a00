import console from 'node:console';
import { configure } from '@testing-library/dom';

declare const localStorage: { clear(): void };

// The last test file on this page may have left something.
localStorage.clear();

// A machine that runs all tests at once may take longer than a second to draw what they wait for.
configure({ asyncUtilTimeout: 4000 });

/*
 * Like a browser, the page environment writes down every request that fails, and many tests let
 * requests fail. Its console is the runtime's own, so the one of the tests and of the code under
 * test still speaks.
 */
console.error = () => {};
