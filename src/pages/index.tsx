/*
 * Loads the page styles, then starts the page with its routes and hosts.
 */
import './frame/theme/page.css';
import { HOSTS, ROUTES } from './areas';
import { startPage } from './frame/root/start-page';

void startPage(ROUTES, HOSTS);
