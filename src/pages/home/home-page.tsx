import { t } from '#shared/i18n';
import { useAuthStore } from '../frame/session/auth-store';
import { pageClock } from '../frame/time/page-clock';
import { KoiMascot } from '../frame/widgets/koi-mascot';
import { greetingAt } from './greeting';
import './home-page.css';

/** The first thing that a signed-in person sees. */
export function HomePage() {
  const nickname = useAuthStore((session) => session.user?.nickname);
  const hour = new Date(pageClock.now()).getHours();
  return (
    <div className="qv-home">
      <p>
        {t(greetingAt(hour))}，{nickname || t('home.defaultName')}
      </p>
      <h1>{t('home.heading')}</h1>
      <KoiMascot state="acheng" size={220} motion="swim" />
    </div>
  );
}
