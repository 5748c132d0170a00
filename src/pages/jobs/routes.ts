import type { AreaRoute } from '../frame/routes/areas';

export const routes: AreaRoute[] = [];
