import { createRoot } from 'react-dom/client';
import { core } from './frame/bridge';

createRoot(document.getElementById('root') as HTMLElement).render(<p>栖答 {core().platform}</p>);
