export { EndKeeper, type SessionKind } from './end-keeper';
