/*
 * Shows the toast of the live state, with an icon chosen by its type.
 */
import { CheckCircleFilled, CloseCircleFilled, InfoCircleFilled } from '@ant-design/icons';
import { useLiveState } from '../live/live-context';
import './layers.css';

const ICONS = { info: InfoCircleFilled, success: CheckCircleFilled, error: CloseCircleFilled };

export function Toast() {
  const toast = useLiveState((state) => state.toast);
  const Icon = ICONS[toast?.type ?? 'info'];
  // The live region stays mounted without a toast, because screen readers announce changes inside
  // an existing region more reliably.
  return (
    <div className="qv-floating-band" data-layer="toast" aria-live="polite">
      {toast && (
        <div className="qv-floating-toast qv-floating-solid" data-tone={toast.type}>
          <Icon aria-hidden />
          {toast.text}
        </div>
      )}
    </div>
  );
}
