/** What starting and quitting do for this area. */

export { runSttSelftestCli, STT_SELFTEST_FLAG } from './selftest-command';
export { disposeSharedInferenceHost, scheduleSttWarmUp } from './shared-host';
