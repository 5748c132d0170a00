import { Button } from 'antd';
import { t } from '#shared/text/i18n';
import './states.css';

interface LoadErrorCardProps {
  /** What didn't load. */
  title: string;
  onRetry: () => void;
  compact?: boolean;
}

/** Stands where a list would be that the server didn't give. */
export function LoadErrorCard({ title, onRetry, compact = false }: LoadErrorCardProps) {
  return (
    <div className="qv-load-error" data-compact={compact} role="alert">
      <div>
        <p className="qv-load-error-title">{title}</p>
        <p className="qv-state-text">{t('common.loadError.checkNetwork')}</p>
      </div>
      <Button size={compact ? 'small' : 'middle'} onClick={onRetry}>
        {t('common.retry')}
      </Button>
    </div>
  );
}
