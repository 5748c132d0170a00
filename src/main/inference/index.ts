export type { InferenceHost, VadListener } from './host';
export { getSharedInferenceHost, setSharedVadListener } from './shared-host';
