import './frame/theme/page.css';
import { startPage } from './frame/root/start-page';

void startPage();
