import type { LoginProviders } from '#shared/api/session';
import type { Area } from '../routes';
import type { World } from '../world';

/** Signing in with an account of another provider. */
export function providers(_world: World) {
  return {
    endpoints: {
      // The logins of other providers have no endpoints here, so none is offered.
      'GET /auth/providers': (): LoginProviders => ({
        wechatLogin: false,
        alipayLogin: false,
        douyinLogin: false,
      }),
    },
  } satisfies Area;
}
