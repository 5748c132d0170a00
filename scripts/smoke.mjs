/**
 * For whoever has a Mac or a Windows computer: tries in the real desktop shell what the tests can
 * only try in its stand-in, and says what differs. It takes a minute, and plays a tone.
 */
import { spawn } from 'node:child_process';
import { once } from 'node:events';
import { mkdtempSync } from 'node:fs';
import { rm } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { setTimeout as wait } from 'node:timers/promises';
import { buildCore, buildStandIns, importSource } from './build.mjs';
import { installBrowser, installPackages, root } from './machine.mjs';
import {
  findDesktopShell,
  importStandIn,
  PLAYED_CAPTURE,
  servePages,
  startServer,
  TERMINAL_PERMISSION,
} from './surroundings.mjs';

/**
 * The window's text is read once when this time is over, so words that show later count as
 * missing.
 */
const INTERVIEW_MS = 20_000;
/** The system may ask for a permission meanwhile, and somebody has to answer. */
const PATIENCE_MS = 60_000;
/** Well above what an open line shows while nothing plays. */
const AUDIBLE_RMS = 0.005;
/**
 * No program can see what another one's full screen covers, where the keys go there, how loud it plays,
 * or what it shows of a file.
 */
const FOR_A_PERSON = `
Only you can check the rest on this computer. Run npm start, join a meeting in full screen, and press
Ctrl+Alt+H:
- The floating window shows over the meeting.
- On Windows, with 始终置顶 switched off, the same keys hide it and bring it back over the meeting.
- What you type into it arrives there, and the meeting stays in full screen behind it.

Then export a résumé:
- The file shows all its text.

The local server gets a recording in place of the microphone. So name your own in QUORVEL_API_BASE, run
npm start again, and start an interview during a meeting:
- The others in the meeting stay as loud as before.`;
/** A development start has the permissions of its terminal, so only a packaged one is asked for its own. */
const FOR_A_PERSON_WITH_A_MAC = `
Package the application with npm run package, open what it has made, and start an interview during a
meeting:
- macOS asks for the computer’s sound alone. Once you allow it, the others’ words show.

Then type Chinese into the floating window with Apple’s own Pinyin:
- The words that it offers show in front of the window. If they don’t, the window has to step down to the
  level "floating" while somebody composes, which nobody could try. Its level is set in
  src/main/floating/floating-window.ts.`;

// The packages come first: the search for the shell asks them for its program, and playwright-core
// is imported further down, because an import at the top would be resolved before this line could
// install it.
installPackages();
const desktopShell = findDesktopShell();
if (!desktopShell) {
  console.log('The real shell doesn’t run here, so this tries its stand-in, which has no devices.');
  installBrowser();
}
await Promise.all([buildCore(), buildStandIns()]);
const { chromium } = await import('playwright-core');
const { askCore } = await importSource('e2e/ask-core.ts');
const { startFrom } = await importSource('e2e/in-interview.ts');
const { INTERVIEW } = await importSource('stand-ins/capture/interview.ts');
const server = await startServer();
const pages = await servePages();

/**
 * Raised by each check that fails. It decides the exit code, and tells a start whether its log is
 * worth showing.
 */
let differences = 0;
// One start after the other: each compares the count of differences before and after itself, so
// two at once would be blamed for each other's.
await withApplication({ NATIVE_MODULE_PATH: PLAYED_CAPTURE }, holdInterview);
await withApplication({ NATIVE_MODULE_PATH: '' }, hearTheComputer);
await pages.close();
console.log(differences === 0 ? '\nNothing differs.' : `\nDifferences: ${differences}`);
if (desktopShell) console.log(FOR_A_PERSON);
if (desktopShell && process.platform === 'darwin') console.log(FOR_A_PERSON_WITH_A_MAC);
// Leaving the process also ends the local server, which is killed on this process's exit.
process.exit(differences === 0 ? 0 : 1);

/**
 * The steps build on each other, but a failed check only counts and lets the next one run. A
 * window that never opens throws outside any inner check, which skips the rest and is reported by
 * the check in withApplication.
 */
async function holdInterview(application) {
  const main = await application.window('#/login');
  await check('a person signs in, and the tokens lie sealed', async () => {
    // A new installation first asks whether it may be counted.
    await main.getByRole('button', { name: '不同意' }).click();
    await main.getByRole('button', { name: '密码登录' }).click();
    await main.getByPlaceholder('请输入手机号').fill(server.login.phone);
    await main.getByPlaceholder('请输入密码').fill(server.login.password);
    await main.getByRole('button', { name: '登录', exact: true }).click();
    return until(() => main.evaluate(() => JSON.stringify(localStorage).includes('sealed:')));
  });
  await check('an interview starts', () => startFrom(main, server.url));
  const floating = await application.window('#/floating');
  await wait(INTERVIEW_MS);
  // Both sides' words are looked for in this one snapshot of the window.
  const shown = await floating.locator('body').textContent();
  await check('the interviewer’s words show', () => shown.includes(INTERVIEW[2].text));
  await check('the candidate’s words show', () => shown.includes(INTERVIEW[1].text));
  await check(
    'a question is answered',
    async () => (await floating.locator('.qv-answer-text').count()) > 0,
  );
  await check('the speech models run', () => application.log().includes('[SttInfer] ready'));
  await check('the interview ends', async () => {
    await askCore(main, 'interview:end');
    return until(() => floating.isClosed());
  });
  return main;
}

async function hearTheComputer(application) {
  const main = await application.window('#/login');
  await check('microphone and system sound open without the native module', async () => {
    // The core's refusal arrives as an answer with an error in it. Thrown, its code and message
    // get into the printed line.
    const { ok, error } = await askCore(main, 'audio:start-preview');
    if (error) throw new Error(`${error.code}: ${error.message}`);
    return ok;
  });
  // The function travels to the page as text, so it can use nothing from this module. The result
  // is the loudest level of each side.
  const loudest = await main.evaluate(listenToATone);
  await check('the microphone delivers', () => loudest.input > 0);
  await check('a tone that the computer plays arrives', () => {
    // Complete silence on a Mac points to the missing permission, so that gets named. A level of
    // 0.003 fails without a reason, and 0.02 passes.
    const mayBeRefused = desktopShell && process.platform === 'darwin';
    if (loudest.output === 0 && mayBeRefused) throw new Error(TERMINAL_PERMISSION);
    return loudest.output > AUDIBLE_RMS;
  });
  return main;
}

/** Runs in the page. */
async function listenToATone() {
  const loudest = { input: 0, output: 0 };
  for (const side of ['input', 'output']) {
    window.appBridge.on(`audio:${side}-level`, ({ rms }) => {
      loudest[side] = Math.max(loudest[side], rms);
    });
  }
  const sound = new AudioContext();
  const tone = new OscillatorNode(sound);
  // An oscillator plays a sine of full height unless told otherwise. At a gain of 0.2 its RMS is
  // about 0.2 / √2 ≈ 0.14, which leaves much room above AUDIBLE_RMS for a low volume.
  tone.connect(new GainNode(sound, { gain: 0.2 })).connect(sound.destination);
  tone.start();
  await new Promise((resolve) => setTimeout(resolve, 3000));
  tone.stop();
  return loudest;
}

async function check(what, holds) {
  let reason = '';
  // The async wrapper turns a plain throw into a rejection too, so `holds` may be either kind of
  // function. After a failure the catch gives undefined, which counts as a difference. Only the
  // first line of the message is kept.
  const isSo = await (async () => holds())().catch((error) => {
    reason = ` (${error.message.split('\n')[0]})`;
  });
  if (!isSo) differences++;
  console.log(`${isSo ? 'as here ' : 'DIFFERS '} ${what}${reason}`);
  return isSo;
}

/**
 * Looks at once, then again 100 ms after each look that found nothing, and returns the first
 * truthy result. The deadline is checked between looks: one that hangs isn't cut short, and one
 * that throws ends the wait.
 */
async function until(look) {
  const deadline = performance.now() + PATIENCE_MS;
  for (; performance.now() < deadline; await wait(100)) {
    const found = await look();
    if (found) return found;
  }
  throw new Error('it took too long');
}

/** A start with a profile of its own. What the core has written is shown when something differs. */
async function withApplication(env, use) {
  const folder = mkdtempSync(join(tmpdir(), 'quorvel-smoke-'));
  const before = differences;
  let log = '';
  const launch = desktopShell ? launchReal : launchStandIn;
  // The log grows while the application runs. The real shell's debugging address is read out of
  // it, so output has to be collected from the start.
  const shell = await launch(join(folder, 'profile'), env, (text) => {
    log += text;
  });
  await check('the application does all this, and quits', async () => {
    const browser = await chromium.connectOverCDP(await until(() => shell.address(log)), {
      noDefaults: true,
    });
    // Lists the pages anew at each look, so a window that opens later is found as well.
    const open = () => browser.contexts().flatMap((context) => context.pages());
    const window = (route) => until(() => open().find((page) => page.url().includes(route)));
    const main = await use({ window, log: () => log });
    // The application may be gone before it can answer, so a failed request means nothing here.
    // The exit code on the next line decides.
    await askCore(main, 'app:quit').catch(() => {});
    // When patience runs out first, the race gives undefined, and an end by a signal gives null.
    // Neither is 0, so both count as a difference.
    return (await Promise.race([shell.exited, wait(PATIENCE_MS)])) === 0;
  });
  // Reached after a failure as well, when the application may still run. Its profile is removed
  // only after it has exited, since Windows refuses to delete files in use.
  shell.kill();
  await shell.exited;
  await rm(folder, { recursive: true, force: true, maxRetries: 5 });
  if (differences > before) console.log(`\nThe core has written:\n${log}`);
}

function launchReal(profile, env, onOutput) {
  // Port 0 lets the system choose a free one, which the shell then names in its output.
  const args = [
    root,
    server.trustSwitch,
    `--user-data-dir=${profile}`,
    '--remote-debugging-port=0',
  ];
  const child = spawn(desktopShell, args, { env: { ...process.env, ...env } });
  // With an encoding set, a Chinese character split between two chunks still arrives whole.
  for (const stream of [child.stdout, child.stderr])
    stream.setEncoding('utf8').on('data', onOutput);
  return {
    // Undefined until the shell has written that line, which keeps `until` looking.
    address: (log) => /DevTools listening on (\S+)/.exec(log)?.[1],
    exited: once(child, 'exit').then(([code]) => code),
    kill: () => child.kill('SIGKILL'),
  };
}

/**
 * Gives the same three members as launchReal, but asks the shell for its address instead of
 * searching the log.
 */
async function launchStandIn(userDataDir, env, onOutput) {
  const { launchShell } = await importStandIn('launch.js');
  const shell = launchShell({ appDir: root, userDataDir, env, onOutput, debuggable: true });
  return { address: () => shell.ask('debuggingAddress'), exited: shell.exited, kill: shell.kill };
}
