import { app, net } from 'electron';
import { bearer, Connection, type Fetch } from '#shared/api/connection';
import { withoutEndSlashes } from '#shared/config/build-config';
import { API_BASE } from '../config/api-base';
import { appConfig } from '../config/load-config';
import { backgroundClock } from '../time/system-clock';

/** The runtime's own `fetch` knows neither the system's proxy nor its certificates. */
const fetchThroughShell: Fetch = async (url, init) => {
  await app.whenReady();
  return net.fetch(url, init);
};

/** The server, asked with nothing but the token, where there is one. */
export function bareServer(token?: string | null): Connection {
  return new Connection({
    base: API_BASE,
    fetch: fetchThroughShell,
    clock: backgroundClock,
    headers: bearer(token),
  });
}

/** Where the files that tell of new releases lie. */
export function updateFeed(): Connection {
  const base = withoutEndSlashes(appConfig.updateFeedUrl);
  return new Connection({ base, fetch: fetchThroughShell, clock: backgroundClock });
}
