/*
 * Draws a page with programming tasks in a browser page and hands it out as a PNG for a display's
 * scale. The drawing is kept as a promise for each scale, so calls that come while it is still
 * under way share it and open no second page.
 */
import { SCREEN_TASK } from '../../screen-task';
import { pageTargets } from '../browser';

/** Another program's window, in the top left corner of every display and below all of ours. */
const TASK_PAGE_SIZE = { width: 1120, height: 720 };

const MARKUP = `<!doctype html>
<html lang="zh-CN">
<style>
  body { display: grid; grid-template: 56px 1fr / 1fr 1fr; height: 100vh; margin: 0;
    font: 16px/1.8 sans-serif; color: #1f2933; background: #fff; }
  header { grid-column: span 2; padding: 0 24px; font-weight: bold; line-height: 56px;
    color: #fff; background: #1f6f5c; }
  main { padding: 0 24px; }
  pre { margin: 0; padding: 16px; font-size: 14px; white-space: pre-wrap; background: #f1f4f7; }
  body > pre { color: #d7e0ea; background: #1e2430; }
</style>
<header>在线编程 · 共 2 题</header>
<main>
  <h2>1. ${SCREEN_TASK.title}</h2>
  <p>${SCREEN_TASK.statement}</p>
  <pre>${SCREEN_TASK.example}</pre>
  <h2>2. 简答</h2>
  <p>${SCREEN_TASK.nextQuestion}</p>
</main>
<pre>${SCREEN_TASK.editor}</pre>
</html>`;

const drawn = new Map<number, Promise<Buffer>>();

/** The page as a PNG, as sharp as a display of that scale shows it. */
export function pictureOfTask(scaleFactor = 1): Promise<Buffer> {
  const picture = drawn.get(scaleFactor) ?? draw(scaleFactor);
  drawn.set(scaleFactor, picture);
  // A failed drawing leaves the map, so the next call tries again; the caller still gets the
  // failure from the promise returned below.
  picture.catch(() => drawn.delete(scaleFactor));
  return picture;
}

async function draw(deviceScaleFactor: number): Promise<Buffer> {
  const ignore = (): void => {};
  const page = await pageTargets().open({ partition: 'task', prepare: ignore, closed: ignore });
  try {
    const { session, id: frameId } = page;
    // The size is in CSS pixels and the factor multiplies it: a scale of 2 gives a picture of 2240
    // by 1440. It has to be set before the screenshot.
    const metrics = { ...TASK_PAGE_SIZE, deviceScaleFactor, mobile: false };
    await session.send('Emulation.setDeviceMetricsOverride', metrics);
    await session.send('Page.setDocumentContent', { frameId, html: MARKUP });
    const { data } = await session.send('Page.captureScreenshot', { optimizeForSpeed: true });
    return Buffer.from(data, 'base64');
  } finally {
    // Closed after a failure too, or each failed try would leave a page open.
    page.close();
  }
}
