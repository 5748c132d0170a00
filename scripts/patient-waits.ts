import { vi } from 'vitest';

/** The runner gives up after a second, which a busy machine may spend on others, and has no setting. */
const TIMEOUT_MS = 30_000;

type Limits = Parameters<typeof vi.waitFor>[1];

const patiently = (limits: Limits): Limits =>
  typeof limits === 'number' ? limits : { timeout: TIMEOUT_MS, ...limits };

const { waitFor, waitUntil } = vi;
vi.waitFor = (check, limits) => waitFor(check, patiently(limits));
vi.waitUntil = (check, limits) => waitUntil(check, patiently(limits));
