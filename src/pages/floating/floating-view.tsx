import { MinusOutlined } from '@ant-design/icons';
import { Button } from 'antd';
import { useSearchParams } from 'react-router-dom';
import { t } from '#shared/text/i18n';
import { tryCore } from '../frame/bridge';
import { usePreferencesStore } from '../frame/stores/preferences-store';
import { EmptyView } from '../frame/widgets/empty-view';
import { LogoMark } from '../frame/widgets/logo-mark';
import './floating-view.css';

/** The window beside the meeting. While no interview runs it says what it is there for. */
export function FloatingView() {
  const { backgroundOpacity } = usePreferencesStore((preferences) => preferences.appearance);
  const [route] = useSearchParams();
  // Otherwise the whole window is translucent already.
  const opacity = route.get('bg') === 'window' ? 1 : backgroundOpacity;
  return (
    <div className="qv-floating" style={{ background: `rgb(var(--qv-glass-rgb) / ${opacity})` }}>
      <header className="qv-floating-title-bar">
        <LogoMark size={16} />
        <h1>Quorvel</h1>
        <Button
          type="text"
          size="small"
          icon={<MinusOutlined aria-hidden />}
          aria-label={t('floating.toolbar.hide')}
          title={t('floating.toolbar.hide')}
          onClick={() => void tryCore('floating:hide')}
        />
      </header>
      <main>
        <EmptyView mascot="acheng" text={t('floating.questions.empty')} />
      </main>
    </div>
  );
}
