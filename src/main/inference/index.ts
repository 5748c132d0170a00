export type { InferenceHost, VadListener } from './host';
export {
  getSharedInferenceHost,
  setSharedVadListener,
  warmUpSharedInferenceHost,
} from './shared-host';
