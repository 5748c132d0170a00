import { expect, onTestFinished, test, vi } from 'vitest';
import { startServer } from '../../server/server';
import { startApp } from '../testing/small-app';

test('the core hears of sleep, of a click on its notification and of the shutdown', async () => {
  const { shell, output } = startApp(({ app, Notification, powerMonitor }) => {
    app.whenReady().then(() => {
      powerMonitor.on('suspend', () => console.log('asleep'));
      powerMonitor.on('resume', () => console.log('awake'));
      powerMonitor.on('shutdown', () => console.log('shutdown'));
      const notification = new Notification({ title: '二面', body: '十分钟后开始' });
      notification.on('click', () => console.log('clicked'));
      notification.show();
    });
  });
  await expect
    .poll(() => shell.ask('listNotifications'))
    .toEqual([{ title: '二面', body: '十分钟后开始', silent: false }]);

  await shell.ask('sleep');
  await shell.ask('wake');
  await shell.ask('clickNotification', '二面');
  await shell.ask('shutDown');

  expect(await shell.exited).toBe(0);
  expect(output()).toBe('asleep\nawake\nclicked\nshutdown\n');
});

test.each([
  { trusted: true, outcome: '200' },
  { trusted: false, outcome: 'net::ERR_CERT_AUTHORITY_INVALID' },
])(
  'a server whose authority is trusted ($trusted) gives $outcome',
  async ({ trusted, outcome }) => {
    const server = await startServer({ tls: true });
    onTestFinished(() => server.close());

    const { output } = startApp(
      ({ app, net }) => {
        app
          .whenReady()
          .then(() => net.fetch(`${process.argv[2]}/auth/providers`))
          .then(({ status }) => console.log(status))
          .catch((error) => console.log(error.message));
      },
      {
        args: [server.url],
        ...(trusted && { trustedCertificates: server.caCertificate.path }),
      },
    );

    await vi.waitFor(() => expect(output()).toBe(`${outcome}\n`));
  },
);
