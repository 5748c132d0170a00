import type { Controls } from './controls';

/** What a launcher asks of the shell, and what the shell answers and tells. */
export interface ControlRequest {
  id: number;
  name: keyof Controls;
  args: unknown[];
}

export type ControlMessage =
  | { kind: 'answer'; id: number; value: unknown }
  | { kind: 'failure'; id: number; message: string }
  | { kind: 'relaunch'; args: string[] };

/** The line to whoever launched the application, if it keeps one. */
export const control = {
  tell(message: ControlMessage): boolean {
    if (!process.connected) return false;
    process.send?.(message);
    return true;
  },

  answerWith(controls: Controls): void {
    if (!process.connected) return;
    const table = controls as unknown as Record<string, (...args: unknown[]) => unknown>;
    process.on('message', async ({ id, name, args }: ControlRequest) => {
      try {
        const act = table[name];
        if (!act) throw new Error(`The stand-in shell has no control "${name}"`);
        control.tell({ kind: 'answer', id, value: await act(...args) });
      } catch (error) {
        control.tell({ kind: 'failure', id, message: String(error) });
      }
    });
  },
};
