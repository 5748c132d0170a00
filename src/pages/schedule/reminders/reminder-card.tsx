import { CheckSquareOutlined, ClockCircleOutlined, InfoCircleOutlined } from '@ant-design/icons';
import { Button } from 'antd';
import { useEffect, useState } from 'react';
import type { ReminderCardAction, ReminderCardData } from '#shared/schedule/reminder-card';
import { t } from '#shared/text/i18n';
import { core, tryCore } from '../../frame/bridge';
import { AppThemeProvider } from '../../frame/theme/app-theme-provider';
import { CloseButton } from '../../frame/widgets/close-button';
import { Tag } from '../../frame/widgets/tag';
import './reminder-card.css';

/** The core does the deed, and closes the window. */
const ask = (action: ReminderCardAction) => (): void =>
  void tryCore('reminder:card-action', action);

/** The page of a reminder's window. */
export function ReminderCard() {
  const [card, setCard] = useState<ReminderCardData | null>(null);
  useEffect(() => {
    void tryCore('reminder:card').then((first) => setCard((newer) => newer ?? first ?? null));
    return core().on('reminder:card-changed', setCard);
  }, []);
  return <AppThemeProvider>{card && <Reminder {...card} />}</AppThemeProvider>;
}

function Reminder(card: ReminderCardData) {
  const { badge, timeRange, title, modeLine, prepLine, near } = card;
  return (
    <div className="qv-reminder" role="alert" data-near={near}>
      <div className="qv-reminder-head">
        <Tag tone="info" solid={near}>
          {badge}
        </Tag>
        <span>{timeRange}</span>
        <CloseButton label={t('reminder.close')} onClick={ask('dismiss')} />
      </div>
      <h1 title={title}>{title}</h1>
      {modeLine && (
        <p>
          <InfoCircleOutlined aria-hidden /> {modeLine}
        </p>
      )}
      {prepLine && (
        <p title={prepLine}>
          <CheckSquareOutlined aria-hidden /> {prepLine}
        </p>
      )}
      {near ? <GoIn hasMeeting={card.hasMeeting} /> : <Prepare />}
    </div>
  );
}

function GoIn({ hasMeeting }: { hasMeeting: boolean }) {
  return (
    <div className="qv-reminder-actions">
      <Button type="primary" onClick={ask('start')}>
        {t('reminder.startInterview')}
      </Button>
      {hasMeeting && <Button onClick={ask('join')}>{t('reminder.joinMeeting')}</Button>}
      <Button type="text" icon={<ClockCircleOutlined aria-hidden />} onClick={ask('snooze')}>
        {t('reminder.snooze')}
      </Button>
    </div>
  );
}

function Prepare() {
  return (
    <div className="qv-reminder-actions">
      <Button onClick={ask('practice')}>{t('reminder.practice')}</Button>
      <Button onClick={ask('checklist')}>{t('reminder.checklist')}</Button>
      <Button type="text" onClick={ask('dismiss')}>
        {t('reminder.dismiss')}
      </Button>
    </div>
  );
}
