/** The elements of the floating window that a guide can point at. Each has its value in `data-guide`. */
export const GUIDE_ANCHORS = {
  fwStatus: 'fw.status',
  fwTranscript: 'fw.transcript',
  fwManualInput: 'fw.manual-input',
  fwSplitCol: 'fw.split-col',
  fwQuestions: 'fw.questions',
  fwFollowLatest: 'fw.follow-latest',
  fwAnswer: 'fw.answer',
  fwScreenshot: 'fw.screenshot',
  fwSettings: 'fw.settings',
  fwHide: 'fw.hide',
  fwShortcutBar: 'fw.shortcut-bar',
  fwEnd: 'fw.end',
  fwHelp: 'fw.help',
} as const;

export type GuideAnchor = (typeof GUIDE_ANCHORS)[keyof typeof GUIDE_ANCHORS];

export const anchorSelector = (anchor: GuideAnchor): string => `[data-guide="${anchor}"]`;
