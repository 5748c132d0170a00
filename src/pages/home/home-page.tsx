import { Button } from 'antd';
import { useNavigate } from 'react-router-dom';
import { t } from '#shared/text/i18n';
import { useAuthStore } from '../frame/session/auth-store';
import { KoiMascot } from '../frame/widgets/koi-mascot';
import { greetingAt } from './greeting';
import './home-page.css';
import { RecentInterviews } from './recent-interviews';
import { ThemeSwitch } from './theme-switch';
import { useNow } from './use-now';

/** The first thing that a signed-in person sees. */
export function HomePage() {
  const nickname = useAuthStore((session) => session.user?.nickname);
  const hour = useNow().getHours();
  const navigate = useNavigate();
  return (
    <div className="qv-home">
      <header>
        <div className="qv-home-welcome">
          <KoiMascot state="acheng" size={128} motion="swim" />
          <div>
            <p>
              {t(greetingAt(hour))}，{nickname || t('home.defaultName')}
            </p>
            <h1>{t('home.heading')}</h1>
            <Button type="primary" size="large" onClick={() => navigate('/interview-config')}>
              {t('home.startInterview')}
            </Button>
          </div>
        </div>
        <ThemeSwitch />
      </header>
      <RecentInterviews />
    </div>
  );
}
