import { once } from 'node:events';
import { createServer } from 'node:http';
import type { AddressInfo } from 'node:net';
import { expect, onTestFinished, test, vi } from 'vitest';

test('the local server starts where the application looks for it, or says that the port is taken', async () => {
  const other = createServer().listen(0, '127.0.0.1');
  onTestFinished(() => void other.close());
  await once(other, 'listening');
  const { port } = other.address() as AddressInfo;
  vi.doMock('#shared/deployment-settings', async (original) => ({
    ...(await original<object>()),
    DEV_API_BASE: `http://127.0.0.1:${port}/api/v1`,
  }));
  onTestFinished(() => void vi.doUnmock('#shared/deployment-settings'));
  const said = vi.spyOn(console, 'error').mockReturnValue();
  vi.spyOn(process, 'exit').mockImplementation((code) => {
    throw new Error(`Ended with ${code}`);
  });
  onTestFinished(() => void vi.restoreAllMocks());

  await expect(import('./index')).rejects.toThrow('Ended with 1');
  expect(said).toHaveBeenCalledExactlyOnceWith(
    expect.stringContaining(`another program uses port ${port}`),
  );
});
