/*
 * Renders the hiring type, round, answer depth and tone of the launch form. Hiring type and
 * position category each have an override in the form: null leaves the choice to detection,
 * anything else marks it as set by hand. `answerProfileOf` yields the values in effect, and these
 * in turn decide which rounds are offered. Changes go up as patches through `change`; only the
 * text field for a round of the user's own keeps state here, while it is being edited.
 */
import { CheckOutlined, DownOutlined, PlusOutlined } from '@ant-design/icons';
import { Input } from 'antd';
import { type KeyboardEvent, useState } from 'react';
import type { PositionCategory } from '#shared/jobs/category';
import { ANSWER_TONE_PRESETS } from '#shared/launch/answer-presets';
import {
  campusModeHint,
  type HiringMode,
  POSITION_CATEGORIES,
  POSITION_CATEGORY_LABELS,
} from '#shared/launch/answer-profile';
import { answerProfileOf } from '#shared/launch/launch-form';
import { CUSTOM_ROUND_MAX_CHARS, roundOptions } from '#shared/launch/round-presets';
import { t } from '#shared/text/i18n';
import { Chip, Chips } from '../../frame/widgets/chips';
import { CloseButton } from '../../frame/widgets/close-button';
import { DropMenu } from '../../frame/widgets/drop-menu';
import { Field, type FieldControlProps } from '../../frame/widgets/field';
import { Note } from '../../frame/widgets/note';
import { OptionRows } from '../../frame/widgets/option-rows';
import { Segments } from '../../frame/widgets/segments';
import { StatusDot } from '../../frame/widgets/status-dot';
import type { LaunchFormControl } from './use-launch-form';

/** The fields that say which round it is and how the answers are to sound. */
export function ProfileFields({ form, change }: Pick<LaunchFormControl, 'form' | 'change'>) {
  // These are the values in effect, not the raw fields. The depth rows, for one, show
  // `answerDepth` but write `chosenDepth`.
  const { category, mode, depths, answerDepth } = answerProfileOf(form);
  const rounds = roundOptions(mode, category);
  // Compared with the rounds on offer now, so a change of type or category can turn a preset into
  // a round of the user's own. It then shows in the custom pill instead of silently dropping out
  // of sight. An empty round is no preset either, and leaves the pill with its general label.
  const isPreset = rounds.some(({ label }) => label === form.round);
  return (
    <>
      <Field label={t('interview.config.type')}>
        <HiringModeSwitch
          mode={mode}
          isManual={form.modeOverride !== null}
          hint={campusModeHint(mode, form.modeOverride, form.position, form.jd)}
          onPick={(modeOverride) => change({ modeOverride })}
        />
      </Field>
      <Field
        label={t('interview.config.round')}
        required
        extra={
          <PositionCategoryPicker
            category={category}
            isManual={form.categoryOverride !== null}
            onPick={(categoryOverride) => change({ categoryOverride })}
          />
        }
      >
        <Chips
          pills
          options={rounds.map(({ label, hint }) => ({ value: label, label, hint }))}
          value={form.round}
          onChange={(round) => change({ round })}
        >
          <CustomRoundPill
            round={form.round}
            isOwn={!isPreset}
            onChange={(round) => change({ round })}
          />
        </Chips>
      </Field>
      <Field label={t('interview.config.depth')}>
        <OptionRows
          options={depths.map(({ key, label, yearsLabel, desc }) => ({
            value: key,
            label,
            fact: yearsLabel,
            description: desc,
          }))}
          value={answerDepth}
          onChange={(chosenDepth) => change({ chosenDepth })}
        />
      </Field>
      <Field label={t('interview.config.tone')}>
        <OptionRows
          options={ANSWER_TONE_PRESETS.map(({ key, label, desc }) => ({
            value: key,
            label,
            description: desc,
          }))}
          value={form.answerTone}
          onChange={(answerTone) => change({ answerTone })}
        />
      </Field>
    </>
  );
}

interface OverrideProps<Value> {
  isManual: boolean;
  /** With null, detection decides again. */
  onPick(value: Value | null): void;
}

function HiringModeSwitch(
  props: OverrideProps<HiringMode> & FieldControlProps & { mode: HiringMode; hint: string },
) {
  // What is left in `control` are the props meant for the field's control; they go to the
  // segments, not to the wrapper or the button that restores detection.
  const { mode, isManual, hint, onPick, ...control } = props;
  const restore = t('interview.config.restoreAuto');
  return (
    <div className="qv-hiring-mode">
      <Segments<HiringMode>
        {...control}
        value={mode}
        options={[
          { value: 'experienced', label: t('interview.config.social') },
          { value: 'campus', label: t('interview.config.campus') },
        ]}
        // A press on the detected mode is no change, and fixes it all the same.
        onClick={() => isManual || onPick(mode)}
        onChange={onPick}
      />
      {isManual && (
        <span title={restore}>
          <CloseButton label={restore} onClick={() => onPick(null)} />
        </span>
      )}
      <div data-lines={hint ? 2 : 1}>
        {hint && <Note tone="info">{hint}</Note>}
        <Note>
          {t(mode === 'campus' ? 'interview.config.campusDesc' : 'interview.config.socialDesc')}
        </Note>
      </div>
    </div>
  );
}

function PositionCategoryPicker({
  category,
  isManual,
  onPick,
}: OverrideProps<PositionCategory> & { category: PositionCategory }) {
  const choices = POSITION_CATEGORIES.map((key) => ({
    key,
    label: POSITION_CATEGORY_LABELS[key],
    extra: key === category && <CheckOutlined aria-hidden />,
    // Choosing the category that already has the check mark isn't idle: it stores it as an
    // override, so later edits of the form no longer move it.
    onClick: () => onPick(key),
  }));
  // Offered only after a choice by hand, since without an override there is nothing to give back
  // to detection.
  const restore = {
    key: 'auto',
    label: t('interview.config.restoreAuto'),
    onClick: () => onPick(null),
  };
  return (
    <DropMenu
      placement="bottomRight"
      items={isManual ? [...choices, { type: 'divider' }, restore] : choices}
    >
      <Chip className="qv-category-chip" aria-haspopup="menu">
        <StatusDot tone={isManual ? 'info' : 'success'} />
        <span>{t(isManual ? 'interview.config.specified' : 'interview.config.detectedAs')}</span>{' '}
        {POSITION_CATEGORY_LABELS[category]}
        <DownOutlined aria-hidden />
      </Chip>
    </DropMenu>
  );
}

interface CustomRoundPillProps {
  round: string;
  /** It is none of those that are offered. */
  isOwn: boolean;
  /** Hears of every key: the start button looks at the round before the field is left. */
  onChange(round: string): void;
}

/**
 * Switches between a pill and a text field in its place. A click on the pill opens the field;
 * Enter, Escape or leaving the field brings the pill back.
 */
function CustomRoundPill({ round, isOwn, onChange }: CustomRoundPillProps) {
  // Two shapes in one state, told apart by the key `takesFocus`. With the field open, `typed` is
  // the raw text and `former` the round to fall back on. With the pill shown, `takesFocus` says
  // whether it should grab the focus: not on first render or after a blur, when the focus belongs
  // elsewhere, but after Enter or Escape, so that keyboard users keep their place.
  const [pill, setPill] = useState<{ typed: string; former: string } | { takesFocus: boolean }>({
    takesFocus: false,
  });
  // Empty while a preset is in use, so the field then opens blank, and `former` still remembers
  // the preset.
  const own = isOwn ? round : '';
  if ('takesFocus' in pill) {
    return (
      <Chip
        className="qv-custom-round"
        data-chosen={own !== ''}
        title={own}
        autoFocus={pill.takesFocus}
        onClick={() => setPill({ typed: own, former: round })}
      >
        <PlusOutlined aria-hidden />
        <span>{own || t('interview.config.customRound')}</span>
      </Chip>
    );
  }

  // Fixed when the field opens and carried along with each key. Say the round is "Final" from the
  // presets: typing "Chat" reports "Chat", deleting it all reports "Final" again, and Escape at
  // any point does the same.
  const { former } = pill;
  const onKeyDown = (event: KeyboardEvent): void => {
    // While an input method composes, both keys are its own.
    if (event.nativeEvent.isComposing || (event.key !== 'Enter' && event.key !== 'Escape')) return;
    // Or the same Enter would press the pill that takes the field's place.
    event.preventDefault();
    // Enter needs no such call, because the round has been reported with every key already.
    if (event.key === 'Escape') onChange(former);
    setPill({ takesFocus: true });
  };
  return (
    <Input
      className="qv-custom-round"
      autoFocus
      value={pill.typed}
      maxLength={CUSTOM_ROUND_MAX_CHARS}
      aria-label={t('interview.config.customRoundPlaceholder')}
      placeholder={t('interview.config.customRoundPlaceholder')}
      onChange={({ target }) => {
        // The text is kept untrimmed here while the parent gets it trimmed. Were the field to show
        // `round` instead, a space typed between two words would vanish at once, and emptying the
        // field would put the former round back into it.
        setPill({ typed: target.value, former });
        onChange(target.value.trim() || former);
      }}
      onBlur={() => setPill({ takesFocus: false })}
      onKeyDown={onKeyDown}
    />
  );
}
