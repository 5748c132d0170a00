import { createHashRouter } from 'react-router-dom';
import { ROUTES } from './routes';

/** The one router of this page window. */
export const router = createHashRouter(ROUTES);
