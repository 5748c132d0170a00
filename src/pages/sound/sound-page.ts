import { SOUND_PORT, type SoundNews, type SoundOrder } from '#shared/audio/sound-page';
import { pageClock } from '../frame/time/page-clock';
import { listDevices, openEar } from './ear';

/* A page that nobody sees. It hears for the core where there is no native audio module. */

function serve(port: MessagePort): void {
  const ears = new Map<number, Promise<() => void>>();
  const tell = (news: SoundNews): void => port.postMessage(news);

  async function carryOut(order: SoundOrder): Promise<void> {
    const { id } = order;
    if (order.kind === 'list') return tell({ kind: 'listed', id, devices: await listDevices() });
    if (order.kind === 'close') {
      const ear = ears.get(id);
      ears.delete(id);
      return (await ear)?.();
    }
    const ear = openEar(order.side, order.uid, pageClock, {
      onChunk: (pcm, ts) => tell({ kind: 'chunk', id, pcm, ts }),
      onEnd: () => tell({ kind: 'failed', id, reason: 'the device has changed' }),
    });
    ears.set(id, ear);
    await ear;
    tell({ kind: 'opened', id });
  }

  port.onmessage = ({ data: order }: MessageEvent<SoundOrder>) =>
    carryOut(order).catch((error) => tell({ kind: 'failed', id: order.id, reason: String(error) }));
}

window.addEventListener('message', ({ data, source, ports: [port] }) => {
  if (source === window && data === SOUND_PORT && port) serve(port);
});
