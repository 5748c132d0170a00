/*
 * Draws the bar at the foot of the set-up page: the choice of how many questions, the start button
 * and the list of what still stands in the way. The blockers come from the start hook, and here
 * they are only turned into texts and remedies. A press goes back through `start.request`, and a
 * chosen count through the control's `change`.
 */
import { LoadingOutlined } from '@ant-design/icons';
import { Button } from 'antd';
import { useNavigate } from 'react-router-dom';
import {
  allowedQuestionCounts,
  type PracticeStartBlocker,
  practiceQuestionLabel,
} from '#shared/practice/config';
import { questionCountOf } from '#shared/practice/setup-form';
import { t } from '#shared/text/i18n';
import { type ActionBlocker, ActionBlockers } from '../../frame/widgets/action-blockers';
import { FootBar } from '../../frame/widgets/bars';
import { Chip } from '../../frame/widgets/chips';
import type { PracticeStart } from './use-practice-start';
import type { SetupControl } from './use-setup-form';

const BLOCKERS_ID = 'practice-start-blockers';

interface StartBarProps {
  control: SetupControl;
  start: PracticeStart;
  onFillPosition(): void;
}

export function StartBar({ control, start, onFillPosition }: StartBarProps) {
  const navigate = useNavigate();
  const { form, offer, resumesAsked, resumesLoaded, resumesMissing, change } = control;
  const { blockers, busy } = start;
  const isReading = blockers.includes('resumeParsing');
  // Both are text keys, translated only at the button, where the label for `busy` takes
  // precedence.
  const idleLabel = isReading ? 'practice.config.readingResume' : 'practice.config.start';

  // A blocker without an entry here is still listed, with an empty list of actions.
  const remedies: Partial<Record<PracticeStartBlocker, ActionBlocker['actions']>> = {
    noResume: [{ label: t('practice.blockers.uploadResume'), onClick: () => navigate('/resume') }],
    position: [{ label: t('practice.blockers.fillPosition'), onClick: onFillPosition }],
  };
  // The button itself says that a résumé is being read, and nobody lacks one that is still loading.
  const isSure: Record<PracticeStartBlocker, boolean> = {
    position: true,
    resumeParsing: false,
    pickResume: resumesAsked,
    noResume: resumesLoaded,
  };
  // The renaming must come before the filter, so that the new key is the one judged. With
  // `resumesMissing`, `noResume` and `position` become `pickResume` and `position`; the first then
  // shows only if `resumesAsked`, and has no upload button.
  const items = blockers
    // The field to choose one says that they couldn't be read.
    .map((key) => (key === 'noResume' && resumesMissing ? 'pickResume' : key))
    .filter((key) => !busy && isSure[key])
    .map((key) => ({ key, text: t(`practice.blockers.${key}`), actions: remedies[key] ?? [] }));

  // The variant and the disabled button go by `blockers`, not by the filtered `items`. With
  // `resumeParsing` alone the list is empty and the button has no description, yet it stays
  // disabled and shows the spinner.
  return (
    <FootBar
      variant={blockers.length === 0 ? 'next' : 'card'}
      above={<ActionBlockers id={BLOCKERS_ID} items={items} />}
    >
      <fieldset
        className="qv-chips qv-practice-counts"
        aria-label={t('practice.config.count')}
        disabled={busy}
      >
        <strong aria-hidden>{t('practice.config.count')}</strong>
        {allowedQuestionCounts(offer.caps).map((count) => (
          <Chip
            key={count}
            aria-pressed={count === questionCountOf(form, offer.caps)}
            onClick={() => change({ chosenCount: count })}
          >
            {practiceQuestionLabel(count)}
          </Chip>
        ))}
      </fieldset>
      <Button
        type="primary"
        size="large"
        icon={isReading && <LoadingOutlined aria-hidden />}
        disabled={blockers.length > 0}
        loading={busy}
        aria-describedby={items.length > 0 ? BLOCKERS_ID : undefined}
        onClick={start.request}
      >
        {t(busy ? 'practice.config.generating' : idleLabel)}
      </Button>
    </FootBar>
  );
}
