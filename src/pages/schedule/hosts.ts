import type { Host } from '../frame/routes/areas';

export const hosts: Host[] = [];
