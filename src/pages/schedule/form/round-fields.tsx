import { App, Input, Select } from 'antd';
import { type ChangeEvent, type ReactNode, useEffect, useRef, useState } from 'react';
import { JOB_TEXT_MAX } from '#shared/jobs/job-target';
import { NEW_JOB_TARGET_ID } from '#shared/schedule/draft';
import { normalizeOffsets, toggleOffset } from '#shared/schedule/reminder-prefs';
import {
  endMs,
  MEETING_PLATFORMS,
  PLATFORM_LABELS,
  ROUND_TEXT_MAX,
  type Round,
  SCHEDULE_MODES,
} from '#shared/schedule/round';
import {
  jobTitle,
  MODE_WORDS,
  presetRoundNo,
  ROUND_PRESETS,
  ROUND_TYPES,
  roundName,
} from '#shared/schedule/round-names';
import { offsetLabel, timeZoneName } from '#shared/schedule/time-texts';
import { t } from '#shared/text/i18n';
import { localTimeZone, zonedClockText } from '#shared/time/zones';
import { Chip } from '../../frame/widgets/chips';
import { DateField } from '../../frame/widgets/date-field';
import { Field, FieldError, FieldRow } from '../../frame/widgets/field';
import { Segments } from '../../frame/widgets/segments';
import { AddOffset, ResumeSelect } from '../round-controls';
import { useDefaultOffsets } from '../use-default-offsets';
import { JobField } from './job-field';
import type { RoundForm, RoundFormHost } from './use-round-form';

const DURATION_CHOICES_MIN = [30, 45, 60, 90, 120, 180];

const FORM_TIME_ZONES = [
  'Asia/Shanghai',
  'Asia/Hong_Kong',
  'Asia/Tokyo',
  'Asia/Singapore',
  'Europe/London',
  'America/New_York',
  'America/Los_Angeles',
  'UTC',
];

const { meetingUrl, meetingCode, passcode, address, interviewer, prepNote } = ROUND_TEXT_MAX;
const TYPED_MAX = {
  newCompany: JOB_TEXT_MAX.company,
  newPosition: JOB_TEXT_MAX.position,
  meetingUrl,
  meetingCode,
  passcode,
  address,
  interviewer,
  prepNote,
};

/** Few write so much. A longer text that is pasted is cut, and the count says so. */
const COUNTED_FROM = 900;

const FIRST_UNMARKED = '.qv-field:not([data-mark]) input:not(:disabled, [type="radio"])';

interface RoundFieldsProps {
  form: RoundForm;
  host: RoundFormHost;
  conflict: Round | undefined;
  /** Above the fields. */
  children: ReactNode;
}

export function RoundFields({ form, host, conflict, children }: RoundFieldsProps) {
  const { draft, change, isFound } = form;
  const box = useRef<HTMLDivElement>(null);
  // What was recognised only wants a look; typing begins where something is missing.
  useEffect(() => box.current?.querySelector<HTMLElement>(FIRST_UNMARKED)?.focus(), []);

  const presets = ROUND_PRESETS.map(({ roundLabel }) => roundLabel);
  return (
    // What is typed while the round is on its way would be closed with the form.
    <div ref={box} className="qv-fields qv-round-fields" inert={form.saving}>
      {children}
      <FieldRow>
        <JobField form={form} host={host} />
        <FieldRow>
          <Field label={t('schedule.form.round')} recognized={isFound('round')}>
            <Select
              placeholder={t('schedule.form.roundRequired')}
              options={choices(draft.round ? [...presets, draft.round] : presets)}
              value={draft.round || null}
              onChange={(round) =>
                change({ round, roundNo: presetRoundNo(round) ?? draft.roundNo })
              }
            />
          </Field>
          <Field label={t('schedule.form.type')}>
            <Select
              allowClear
              placeholder={t('schedule.form.typePlaceholder')}
              options={choices(ROUND_TYPES)}
              value={draft.type || null}
              onChange={(type) => change({ type: type ?? '' })}
            />
          </Field>
        </FieldRow>
      </FieldRow>
      {draft.jobTargetId === NEW_JOB_TARGET_ID && (
        <FieldRow>
          <Field label={t('schedule.companyLabel')} recognized={isFound('newCompany')}>
            <Input placeholder={t('schedule.companyLabel')} {...typed(form, 'newCompany')} />
          </Field>
          <Field label={t('schedule.form.positionName')}>
            <Input
              placeholder={t('schedule.form.positionPlaceholder')}
              {...typed(form, 'newPosition')}
            />
          </Field>
        </FieldRow>
      )}
      <TimeFields form={form} conflict={conflict} />
      <PlaceFields form={form} />
      <FieldRow>
        <FieldRow>
          <Field label={t('schedule.form.interviewerLabel')}>
            <Input
              placeholder={t('schedule.form.interviewerPlaceholder')}
              {...typed(form, 'interviewer')}
            />
          </Field>
          <Field label={t('schedule.drawer.roundResume')}>
            <ResumeSelect
              placeholder={t('schedule.form.resumePlaceholder')}
              knownName={form.edited?.resumeName}
              value={draft.resumeId}
              onChange={(resumeId) => change({ resumeId })}
            />
          </Field>
        </FieldRow>
        <Field
          label={t('schedule.form.requirementsLabel')}
          extra={draft.prepNote.length >= COUNTED_FROM && `${draft.prepNote.length}/${prepNote}`}
        >
          <Input.TextArea
            autoSize={{ minRows: 1, maxRows: 6 }}
            placeholder={t('schedule.form.requirementsPlaceholder')}
            {...typed(form, 'prepNote')}
          />
        </Field>
      </FieldRow>
      <ReminderRow form={form} />
    </div>
  );
}

function TimeFields({ form, conflict }: Pick<RoundFieldsProps, 'form' | 'conflict'>) {
  const { draft, change, isFound } = form;
  const durations = [...DURATION_CHOICES_MIN, draft.durationMin].sort((a, b) => a - b);
  return (
    <div className="qv-round-time" data-overlaps={conflict !== undefined}>
      <FieldRow>
        <Field label={t('schedule.form.dateTime')} recognized={isFound('start')}>
          <DateField kind="dateTime" value={draft.start} onChange={(start) => change({ start })} />
        </Field>
        <FieldRow>
          <Field label={t('schedule.drawer.duration')} recognized={isFound('durationMin')}>
            <Select
              options={choices(durations, (n) => t('schedule.minutesShort', { n }))}
              value={draft.durationMin}
              onChange={(durationMin) => change({ durationMin })}
            />
          </Field>
          <Field label={t('schedule.form.timeZone')} recognized={isFound('timeZone')}>
            <Select
              options={choices([draft.timeZone, localTimeZone(), ...FORM_TIME_ZONES], timeZoneName)}
              value={draft.timeZone}
              onChange={(timeZone) => change({ timeZone })}
            />
          </Field>
        </FieldRow>
      </FieldRow>
      {conflict && (
        <FieldError>
          {t('schedule.form.conflictWarn', {
            job: jobTitle(conflict.job),
            round: roundName(conflict),
            start: zonedClockText(conflict.startAt, draft.timeZone),
            end: zonedClockText(endMs(conflict), draft.timeZone),
          })}
        </FieldError>
      )}
    </div>
  );
}

function PlaceFields({ form }: { form: RoundForm }) {
  const { draft, change, isFound } = form;
  const [showsPasscode, setShowsPasscode] = useState(false);
  return (
    <>
      <FieldRow shares={[1, 1]}>
        <Field label={t('schedule.drawer.mode')} recognized={isFound('mode')}>
          <Segments
            block
            options={choices(SCHEDULE_MODES, (mode) => MODE_WORDS[mode])}
            value={draft.mode}
            onChange={(mode) => change({ mode })}
          />
        </Field>
        {draft.mode === 'VIDEO' && (
          <Field label={t('schedule.drawer.platform')} recognized={isFound('platform')}>
            <Select
              allowClear
              placeholder={t('schedule.form.platformPlaceholder')}
              options={choices(MEETING_PLATFORMS, (platform) => PLATFORM_LABELS[platform])}
              value={draft.platform}
              onChange={(platform) => change({ platform: platform ?? null })}
            />
          </Field>
        )}
        {draft.mode === 'ONSITE' && (
          <Field
            label={t('schedule.form.address')}
            hint={t('schedule.form.addressNote')}
            recognized={isFound('address')}
          >
            <Input {...typed(form, 'address')} />
          </Field>
        )}
      </FieldRow>
      {draft.mode === 'VIDEO' && (
        <FieldRow>
          <FieldRow>
            <Field label={t('schedule.drawer.meetingId')} recognized={isFound('meetingCode')}>
              <Input {...typed(form, 'meetingCode')} />
            </Field>
            <Field label={t('schedule.drawer.password')} recognized={isFound('passcode')}>
              <Input
                type={showsPasscode ? 'text' : 'password'}
                autoComplete="off"
                onFocus={() => setShowsPasscode(true)}
                onBlur={() => setShowsPasscode(false)}
                {...typed(form, 'passcode')}
              />
            </Field>
          </FieldRow>
          <Field label={t('schedule.form.meetingLink')} recognized={isFound('meetingUrl')}>
            <Input placeholder="https://" {...typed(form, 'meetingUrl')} />
          </Field>
        </FieldRow>
      )}
    </>
  );
}

function ReminderRow({ form: { draft, change } }: { form: RoundForm }) {
  const { message } = App.useApp();
  const shown = new Set([...normalizeOffsets(useDefaultOffsets()), ...draft.offsets]);

  function toggle(minutes: number): void {
    const offsets = toggleOffset(draft.offsets, minutes);
    if (offsets) change({ offsets, offsetsTouched: true });
    else message.info(t('schedule.keepOneReminder'));
  }

  return (
    <Field className="qv-round-reminders" label={t('schedule.drawer.reminders')}>
      <fieldset className="qv-chips">
        {[...shown]
          .sort((a, b) => b - a)
          .map((minutes) => {
            const isOn = draft.offsets.includes(minutes);
            return (
              <Chip key={minutes} aria-pressed={isOn} onClick={() => toggle(minutes)}>
                {isOn && <span aria-hidden>✓</span>}
                {t('schedule.offset', { offset: offsetLabel(minutes) })}
              </Chip>
            );
          })}
        <AddOffset chosen={draft.offsets} onAdd={toggle} />
      </fieldset>
    </Field>
  );
}

/** The props of a text of the draft. */
function typed({ draft, change }: RoundForm, name: keyof typeof TYPED_MAX) {
  return {
    value: draft[name],
    maxLength: TYPED_MAX[name],
    onChange: ({ target }: ChangeEvent<HTMLInputElement | HTMLTextAreaElement>) =>
      change({ [name]: target.value }),
  };
}

/** Each value once. */
function choices<Value>(values: readonly Value[], labelOf: (value: Value) => string = String) {
  return [...new Set(values)].map((value) => ({ value, label: labelOf(value) }));
}
