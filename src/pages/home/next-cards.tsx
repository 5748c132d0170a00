/*
 * Builds the cards at the top of home that send the visitor onward: a planned round, an interview
 * configuration, or a suggestion. NextRoundHero and ConfigHero, and SuggestionCard when it leads,
 * hand their texts and buttons to NextCard, which owns the shared layout. A quiet suggestion skips
 * NextCard and uses a bare Card. The components keep no state of their own; what they show comes
 * from props, and clicks either navigate or start a round.
 */
import { Button } from 'antd';
import type { ReactNode } from 'react';
import { useNavigate } from 'react-router-dom';
import type { HomeSuggestion } from '#shared/home/suggestion';
import type { JobSchedule } from '#shared/schedule/round';
import { jobTitle, roundAndModeText } from '#shared/schedule/round-names';
import {
  countdownDial,
  minutesUntil,
  relativeDayWord,
  startTime,
} from '#shared/schedule/time-texts';
import { t } from '#shared/text/i18n';
import { joinPresent } from '#shared/text/join-present';
import { Card } from '../frame/widgets/card';
import { Ring } from '../frame/widgets/score';
import { useStartFromSchedule } from '../schedule/index';
import type { HomeModel } from './home-model';
import { Phrases } from './phrases';
import type { Home } from './use-home';
import './next-cards.css';

/**
 * Full scale of the countdown ring, in minutes.
 */
const HOUR_MIN = 60;

/**
 * Both start buttons pass the same round id and differ only in the mode. The details button opens
 * nothing here: it puts the id into router state for /jobs to pick up.
 */
export function NextRoundHero({ round, resumes, nowMs }: HomeModel & { round: JobSchedule }) {
  const navigate = useNavigate();
  const start = useStartFromSchedule();
  const { value, unit } = countdownDial(round, nowMs);
  // Drives the ring: 45 minutes left gives 45 / 60 = 0.75, and 90 is capped at 1. At zero or below
  // the ring is drawn full, so a round that is due doesn't show an empty circle.
  const minutes = minutesUntil(round, nowMs);
  // A round whose resume isn't in the list has no name here, and the detail line then leaves the
  // resume part out.
  const name = resumes.find(({ id }) => id === round.resumeId)?.fileName;
  const when = { when: relativeDayWord(round.startAt, nowMs), time: startTime(round) };
  return (
    <NextCard
      leads
      heading={t('schedule.home.next', when)}
      title={jobTitle(round.job)}
      detail={roundAndModeText(round) + (name ? t('schedule.home.resume', { name }) : '')}
      dial={
        <Ring
          tone="warning"
          size={168}
          fraction={minutes > 0 ? Math.min(1, minutes / HOUR_MIN) : 1}
        >
          <strong data-long={value.length > 2}>{value}</strong>
          {unit}
        </Ring>
      }
    >
      <Button type="primary" onClick={() => start(round.id, 'interview')}>
        {t('schedule.action.start')}
      </Button>
      <Button onClick={() => start(round.id, 'practice')}>{t('schedule.action.practice')}</Button>
      <Button
        type="text"
        onClick={() => navigate('/jobs', { state: { openScheduleId: round.id } })}
      >
        {t('schedule.home.details')}
      </Button>
    </NextCard>
  );
}

/** The interview as it was last set up, or the invitation to set one up. */
export function ConfigHero({ lastConfig, ownResumes, lead, knowsRounds }: Home) {
  const navigate = useNavigate();
  // Starting and editing both come here, and no configuration is passed along.
  const open = () => navigate('/interview-config');
  // Without a last configuration this looks for an undefined id, so no resume name is shown.
  const resume = ownResumes.find(({ id }) => id === lastConfig?.resumeId);
  // A round may be planned that couldn't be read.
  const invitation = knowsRounds ? 'home.noConfig' : 'home.configure';
  // Trimming makes a name of nothing but spaces empty. If nothing is left to join, the title falls
  // back to the untitled text when a configuration exists, and to the invitation when it doesn't.
  const job = joinPresent([lastConfig?.company.trim(), lastConfig?.position.trim()]);
  return (
    <NextCard
      leads={lead === 'main'}
      heading={t('home.nextInterview')}
      title={job || t(lastConfig ? 'home.untitledInterview' : invitation)}
      detail={joinPresent([resume?.fileName, lastConfig?.round])}
    >
      <Button type={lead === 'main' ? 'primary' : 'default'} onClick={open}>
        {t(lastConfig ? 'home.startInterview' : 'home.goConfigure')}
      </Button>
      {lastConfig && (
        <Button type="text" onClick={open}>
          {t('home.editConfig')}
        </Button>
      )}
    </NextCard>
  );
}

/** Large where it leads elsewhere than the card above it, else one quiet line. */
export function SuggestionCard({
  suggestion,
  leads,
}: {
  suggestion: HomeSuggestion;
  leads: boolean;
}) {
  // One button serves both layouts below; only its weight changes with the prominence of the card.
  const navigate = useNavigate();
  const button = (
    <Button type={leads ? 'primary' : 'link'} onClick={() => navigate(suggestion.path)}>
      {suggestion.action}
    </Button>
  );
  return leads ? (
    <NextCard leads heading={t('home.nextStep')} title={suggestion.text}>
      {button}
    </NextCard>
  ) : (
    <Card className="qv-home-line">
      <h2>{t('home.nextStep')}</h2>
      <p>
        <Phrases>{suggestion.text}</Phrases>
      </p>
      {button}
    </Card>
  );
}

interface NextCardProps {
  /** It holds the next step. Otherwise it shrinks to a row. */
  leads: boolean;
  /**
   * Drawn before the text; only the round card passes one.
   */
  dial?: ReactNode;
  heading: string;
  title: string;
  /**
   * An empty string counts as absent, so callers may pass a join that came out empty.
   */
  detail?: string;
  children: ReactNode;
}

/**
 * The variant follows from leads alone, while the buttons arrive as children. A caller must
 * therefore match the button type to leads itself, as ConfigHero does.
 */
function NextCard({ leads, dial, heading, title, detail, children }: NextCardProps) {
  return (
    <Card className="qv-home-next" variant={leads ? 'next' : 'plain'}>
      {dial}
      <div className="qv-home-next-body">
        <div>
          <h2>{heading}</h2>
          <p className="qv-home-next-title">
            <Phrases>{title}</Phrases>
          </p>
          {detail && (
            <p className="qv-home-muted">
              <Phrases>{detail}</Phrases>
            </p>
          )}
        </div>
        <div className="qv-home-next-actions">{children}</div>
      </div>
    </Card>
  );
}
