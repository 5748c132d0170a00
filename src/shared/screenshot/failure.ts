import type { QaRound } from '#shared/interview/qa-round';
import type { ScreenshotAnalyzeError } from './events';

/** The question of a screenshot's row until the server has recognised one. */
export const SCREENSHOT_PENDING_QUESTION = '识别中...';
export const SCREENSHOT_RETRY_LABEL = '重新截图';

interface ScreenshotFailureView {
  kind: NonNullable<QaRound['screenshotFailure']>;
  title: string;
  detail: string;
  toast: string;
  retryLabel: string;
  openPermissionSettings: boolean;
  /** What was shown of the answer must go. */
  clearAnswer?: true;
}

export function screenshotFailureView({
  code,
  phase,
  message = '',
  userFacing,
}: Partial<ScreenshotAnalyzeError>): ScreenshotFailureView {
  const wayOn = { retryLabel: SCREENSHOT_RETRY_LABEL, openPermissionSettings: false };
  if (code === 'PERMISSION_DENIED') {
    return {
      ...wayOn,
      kind: 'permission',
      title: '屏幕录制权限未授予',
      detail: '请在系统设置里允许屏幕录制，然后重新截图。',
      toast: '屏幕录制权限未授予，请在系统设置里允许后重新截图',
      openPermissionSettings: true,
    };
  }
  if (code === 'CONTENT_BLOCKED') {
    const why = message.trim() || '该内容不符合规范，已停止生成';
    return { ...wayOn, kind: 'recognize', title: why, detail: why, toast: why, clearAnswer: true };
  }
  if (phase === 'capture') {
    return {
      ...wayOn,
      kind: 'capture',
      title: '截图没有成功',
      detail: '这次截图没有拿到画面，可以重新截图。',
      toast: '截图没有成功，请重新截图',
    };
  }
  const notice = userFacing ? message.trim() : '';
  return {
    ...wayOn,
    kind: 'recognize',
    title: '截图识别失败',
    detail: notice || '这张截图暂时没识别出来，可以重新截图，或稍后再试。',
    toast: notice ? `截图识别失败：${notice}` : '截图识别失败，请重新截图或稍后再试',
  };
}

/** A row that has its question keeps it; one that has none yet becomes a card about the failure. */
export function applyScreenshotFailure(row: QaRound, view: ScreenshotFailureView): QaRound {
  const isRecognised = row.question.trim() !== '' && row.question !== SCREENSHOT_PENDING_QUESTION;
  return {
    ...row,
    isAnswering: false,
    errored: true,
    answer: view.clearAnswer ? view.detail : row.answer,
    question: isRecognised ? row.question : view.title,
    screenshotFailure: isRecognised ? undefined : view.kind,
    screenshotFailureDetail: isRecognised ? undefined : view.detail,
  };
}
