import { vi } from 'vitest';

// Test files share a process: the libraries stay loaded, and our own modules remember nothing.
vi.resetModules();
