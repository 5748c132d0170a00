import type {
  MessageBoxOptions,
  MessageBoxReturnValue,
  OpenDialogOptions,
  OpenDialogReturnValue,
  SaveDialogOptions,
  SaveDialogReturnValue,
} from 'electron';
import { headless } from '../browser';
import { needReady } from '../ready';
import { strict } from '../strict';
import { BrowserWindow } from '../windows/browser-window';
import { askPerson } from './person';

/** Longer than any test has patience for what doesn't come. */
const STOPPED_MS = 120_000;

type Kind = 'message' | 'open' | 'save' | 'error';

/** A button by its label, the paths of chosen files, or "cancel" for closing the box. */
export type DialogAnswer = string | string[];

export interface DialogState {
  kind: Kind;
  title: string;
  message: string;
  detail: string;
  buttons: string[];
  defaultPath: string;
  /** The window that the box belongs to. */
  windowId: number | null;
  answer: DialogAnswer | null;
}

interface Shown {
  state: DialogState;
  answered(answer: DialogAnswer): void;
}

/** Every box of this run, oldest first. */
const shown: Shown[] = [];
/** Answers given before their box appeared. */
const prepared: DialogAnswer[] = [];

type Options = MessageBoxOptions | OpenDialogOptions | SaveDialogOptions;
type Arguments<T> = [BrowserWindow, T] | [T];

function show(kind: Kind, args: Arguments<Options>, answered: (answer: DialogAnswer) => void) {
  const [first, second] = args;
  const options = (second ?? first) as Partial<MessageBoxOptions & SaveDialogOptions>;
  const state: DialogState = {
    kind,
    title: options.title ?? '',
    message: options.message ?? '',
    detail: options.detail ?? '',
    buttons: options.buttons ?? (kind === 'message' ? ['OK'] : []),
    defaultPath: options.defaultPath ?? '',
    windowId: first instanceof BrowserWindow ? first.id : null,
    answer: null,
  };
  const box = { state, answered };
  shown.push(box);
  // Nobody sees the box, so whoever watches the application learns of it here.
  console.error(`[${kind} dialog] ${[state.title, state.message, state.detail].join(' | ')}`);
  return box;
}

function settle(box: Shown, answer: DialogAnswer): void {
  const { kind, buttons } = box.state;
  if (kind === 'message' && answer !== 'cancel' && !buttons.includes(String(answer))) {
    throw new Error(`The box offers ${buttons.join(', ')}, not ${answer}`);
  }
  box.state.answer = answer;
  box.answered(answer);
}

function ask<T>(kind: Kind, args: Arguments<Options>, toValue: (answer: DialogAnswer) => T) {
  needReady('dialog');
  return new Promise<T>((resolve) => {
    const box = show(kind, args, (answer) => resolve(toValue(answer)));
    const answer = prepared.shift();
    if (answer !== undefined) settle(box, answer);
    else if (!headless) {
      askPerson(box.state)
        .catch((): DialogAnswer => 'cancel')
        .then((given) => settle(box, given));
    } else if (stopsCore(box.state)) {
      Atomics.wait(new Int32Array(new SharedArrayBuffer(4)), 0, 0, STOPPED_MS);
    }
  });
}

/**
 * On macOS a message box stops the core until it is answered, unless it belongs to a window that is
 * on screen. From outside nobody can answer that one here, other than beforehand.
 */
function stopsCore({ kind, windowId }: DialogState): boolean {
  const owner = windowId === null ? null : BrowserWindow.fromId(windowId);
  return process.platform === 'darwin' && kind === 'message' && !owner?.isVisible();
}

function buttonOf(args: Arguments<MessageBoxOptions>) {
  const options = (args[1] ?? args[0]) as MessageBoxOptions;
  return (answer: DialogAnswer): number => {
    if (answer === 'cancel') return options.cancelId ?? 0;
    return (options.buttons ?? ['OK']).indexOf(String(answer));
  };
}

const toPaths = (answer: DialogAnswer): string[] => (answer === 'cancel' ? [] : [answer].flat());

export const dialog = strict('dialog', {
  showErrorBox(title: string, content: string): void {
    show('error', [{ title, message: content }], () => {}).state.answer = 'cancel';
  },

  showMessageBox(...args: Arguments<MessageBoxOptions>): Promise<MessageBoxReturnValue> {
    const toButton = buttonOf(args);
    return ask('message', args, (answer) => ({
      response: toButton(answer),
      checkboxChecked: false,
    }));
  },

  showOpenDialog(...args: Arguments<OpenDialogOptions>): Promise<OpenDialogReturnValue> {
    return ask('open', args, (answer) => ({
      canceled: answer === 'cancel',
      filePaths: toPaths(answer),
    }));
  },

  showSaveDialog(...args: Arguments<SaveDialogOptions>): Promise<SaveDialogReturnValue> {
    return ask('save', args, (answer) => ({
      canceled: answer === 'cancel',
      filePath: toPaths(answer)[0] ?? '',
    }));
  },
});

export const dialogControls = {
  listDialogs: (): DialogState[] => shown.map(({ state }) => state),
  /** Answers the box that waits longest; with none, the next one that appears. */
  answerDialog(answer: DialogAnswer): void {
    const open = shown.find(({ state }) => state.answer === null);
    if (open) settle(open, answer);
    else prepared.push(answer);
  },
};
