import { strict } from '../strict';

/** Written for the person, who pastes it elsewhere. */
export const clipboard = strict('clipboard', { async writeText(_text: string): Promise<void> {} });
