/*
 * Small controls for showing and editing a round: a link button that fits into a line of text, a
 * menu of reminder times to add, and a select for a résumé. The menu and the select keep no choice
 * of their own. They take the present value as a prop and report a choice through a callback, so
 * what they show changes once the caller passes the new value back.
 */
import { Button, Select } from 'antd';
import type { ComponentProps } from 'react';
import { isParsedResume, isTailoredResume } from '#shared/resumes/resume';
import { OFFSET_CHOICES, offsetLabel } from '#shared/schedule/time-texts';
import { t } from '#shared/text/i18n';
import { Chip } from '../frame/widgets/chips';
import { DropMenu } from '../frame/widgets/drop-menu';
import type { FieldControlProps } from '../frame/widgets/field';
import { useResumes } from '../resumes/index';
import './round-controls.css';

/** A button that is no higher than the line of text in which it stands. */
export function LineButton(props: ComponentProps<typeof Button>) {
  // The props come last, so a className from the caller replaces this one.
  return <Button type="link" size="small" className="qv-schedule-line-button" {...props} />;
}

interface AddOffsetProps {
  chosen: readonly number[];
  onAdd: (minutes: number) => void;
}

/** Offers the reminders that a round doesn't have yet. */
export function AddOffset({ chosen, onAdd }: AddOffsetProps) {
  // With 120 and 15 chosen, neither is offered, so this menu can't add an offset twice.
  const items = OFFSET_CHOICES.filter((minutes) => !chosen.includes(minutes)).map((minutes) => ({
    key: minutes,
    label: t('schedule.offset', { offset: offsetLabel(minutes) }),
    onClick: () => onAdd(minutes),
  }));
  return (
    <DropMenu items={items}>
      <Chip aria-label={t('schedule.addReminder')} aria-haspopup="menu">
        {t('schedule.addShort')}
      </Chip>
    </DropMenu>
  );
}

interface ResumeSelectProps extends FieldControlProps {
  value: string | null;
  /** For one that the list doesn't offer. */
  knownName?: string | undefined;
  placeholder: string;
  onChange: (resumeId: string | null) => void;
  'aria-label'?: string;
}

export function ResumeSelect({ value, knownName, onChange, ...rest }: ResumeSelectProps) {
  // Résumés that aren't parsed are left out, so the value may have no option here. Its label then
  // falls back to knownName, then to the placeholder.
  const options = useResumes()
    .resumes.filter(isParsedResume)
    .map((resume) => ({
      value: resume.id,
      label: resume.fileName + (isTailoredResume(resume) ? t('schedule.tailoredSuffix') : ''),
    }));
  return (
    <Select<string | null>
      {...rest}
      allowClear
      popupMatchSelectWidth={false}
      options={options}
      value={value}
      labelRender={({ label }) => label ?? knownName ?? rest.placeholder}
      onChange={(resumeId) => onChange(resumeId ?? null)}
    />
  );
}
