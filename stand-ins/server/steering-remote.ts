import type { Glance } from './server';
import { STEERING_PATH, type Steering, steeringVerbs } from './steering';

/** Steers a server that runs in another process, given the API base that it printed. */
export function steerFrom(apiBase: string): Steering<Promise<void>> & { look(): Promise<Glance> } {
  const talk = async (init?: RequestInit): Promise<Glance> => {
    const reply = await fetch(new URL(STEERING_PATH, apiBase), init);
    if (!reply.ok) throw new Error(`steering failed: ${await reply.text()}`);
    return (await reply.json()) as Glance;
  };
  return {
    ...steeringVerbs(async (command) => {
      await talk({ method: 'POST', body: JSON.stringify(command) });
    }),
    look: () => talk(),
  };
}
