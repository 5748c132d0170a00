import { strict } from '../strict';

/** Written for the person, who pastes it elsewhere. */
export const clipboard = strict('clipboard', { writeText(_text: string): void {} });
