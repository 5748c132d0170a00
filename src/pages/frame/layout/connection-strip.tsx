import { t } from '#shared/text/i18n';
import './connection-strip.css';
import { useConnectionTrouble } from './use-connection-trouble';

/** Says under the title bar why parts of a page may not work. */
export function ConnectionStrip() {
  const trouble = useConnectionTrouble();
  return (
    trouble && (
      <p className="qv-connection-strip" role="alert">
        {t(trouble)}
      </p>
    )
  );
}
