/*
 * Checks and collects installation events, and remembers which accounts agreed to improve the
 * service. Clients learn from the system config whether to send events; `steer.countInstalls`
 * changes that same config object, so the next request for it shows the change. Events and
 * consents live in memory for as long as this area does.
 */
import * as v from 'valibot';
import {
  IMPROVE_POLICY_VERSION,
  type ImproveServiceState,
} from '#shared/statistics/improve-service';
import { read } from '../body';
import type { Area, Call } from '../routes';
import type { World } from '../world';

/**
 * Fields that all events share, joined with those of one kind. The literal name ties each kind to
 * its own fields, and unknown members are refused, so a permission event can't carry an
 * installKind.
 */
const event = <Name extends string, Fields extends v.ObjectEntries>(name: Name, fields: Fields) =>
  v.strictObject({
    event: v.literal(name),
    installId: v.pipe(v.string(), v.uuid()),
    platform: v.picklist(['darwin', 'win32']),
    osMajor: v.nullable(v.pipe(v.number(), v.integer())),
    appVersion: v.string(),
    channel: v.nullable(v.string()),
    internal: v.boolean(),
    ...fields,
  });

const InstallEvent = v.union([
  event('install.first_launch', { installKind: v.string() }),
  event('install.win_result', { result: v.string(), failStage: v.exactOptional(v.string()) }),
  event('install.permission', { kind: v.string(), result: v.string() }),
  event('install.permissions_ready', { elapsed: v.string() }),
  event('install.logged_in', { account: v.picklist(['new', 'existing']) }),
  event('install.first_session', { mode: v.picklist(['live', 'practice']) }),
]);

const Terms = v.strictObject({ policyVersion: v.literal(IMPROVE_POLICY_VERSION) });

/** Installation statistics, and each account's leave to improve the service. */
export function statistics({ sessions }: World) {
  // Off until asked for: the question for consent would stand before every first screen.
  const config = { privacyPolicyVersion: 3, features: { installEvents: false } };
  // Events are accepted without a session, and also while the config says that they are off.
  const counted: v.InferOutput<typeof InstallEvent>[] = [];
  const improving = new Set<string>();
  const stateOf = (call: Call): ImproveServiceState => ({
    available: true,
    enabled: improving.has(sessions.callerOf(call).profile.id),
  });

  return {
    endpoints: {
      'GET /system/config': () => config,

      'POST /install-events': ({ body }): void => {
        counted.push(read(InstallEvent, body));
      },

      'GET /user/improve-service': stateOf,

      'PUT /user/improve-service': (call) => {
        const { profile } = sessions.callerOf(call);
        // Consent to any other version of the policy is refused here, before the account is added.
        read(Terms, call.body);
        improving.add(profile.id);
        return stateOf(call);
      },

      'DELETE /user/improve-service': (call) => {
        // Needs no terms, and withdrawing twice does no harm.
        improving.delete(sessions.callerOf(call).profile.id);
        return stateOf(call);
      },
    },

    steer: {
      /** Begins to count installations, under this version of the privacy policy. */
      countInstalls(policyVersion = config.privacyPolicyVersion): void {
        // Called without an argument, this keeps the version that is already set.
        config.privacyPolicyVersion = policyVersion;
        config.features.installEvents = true;
      },
      // A copy, so a list taken earlier doesn't grow with later events.
      counted: () => [...counted],
    },
  } satisfies Area;
}
