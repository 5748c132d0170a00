/*
 * Turns HTML into the bytes of an A4 PDF by loading it into a hidden window and printing that.
 * Loading and printing share one time limit, and the window is destroyed whether they succeed,
 * fail or run out of time.
 */
import { BrowserWindow } from 'electron';
import { type Clock, TIMED_OUT, within } from '#shared/time/clock';

const RENDER_TIMEOUT_MS = 20_000;

/** A4 at 96 pixels an inch. */
const SHEET = { width: 794, height: 1123 };

/** Prints a document in a window that nobody sees, in which nothing runs and which leads nowhere. */
export async function renderPdf(html: string, clock: Clock): Promise<Uint8Array> {
  const window = new BrowserWindow({
    ...SHEET,
    show: false,
    webPreferences: {
      javascript: false,
      sandbox: true,
      contextIsolation: true,
      nodeIntegration: false,
      webSecurity: true,
      partition: 'qv-resume-pdf',
    },
  });
  try {
    const pdf = await within(clock, RENDER_TIMEOUT_MS, loadAndPrint(window, html));
    if (pdf === TIMED_OUT) throw new Error('PDF_RENDER_TIMEOUT');
    return pdf;
  } finally {
    // After a timeout the load or print may still be going on; destroying the window keeps it from
    // lingering.
    if (!window.isDestroyed()) window.destroy();
  }
}

async function loadAndPrint(window: BrowserWindow, html: string): Promise<Uint8Array> {
  const page = window.webContents;
  page.setWindowOpenHandler(() => ({ action: 'deny' }));
  page.on('will-navigate', (event) => event.preventDefault());
  const content = Buffer.from(html).toString('base64');
  // Base64 keeps signs such as # and % in the document from being read as parts of the URL.
  await window.loadURL(`data:text/html;charset=utf-8;base64,${content}`);
  return page.printToPDF({
    pageSize: 'A4',
    printBackground: true,
    preferCSSPageSize: true,
    margins: { top: 0, bottom: 0, left: 0, right: 0 },
  });
}
