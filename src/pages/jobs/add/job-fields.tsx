/*
 * Draws the inputs for a new job in two sets: a short one for adding a job by its link, and a full
 * one for checking what was recognised. Both are controlled and keep no state, so an edit hands
 * the caller a whole new form built from the one last passed in. Text inputs share one binding
 * that looks up value and length limit by the field's name. Date, type and category have no text
 * event to read, so they go through a partial change that is merged into the form.
 */
import { CheckCircleFilled } from '@ant-design/icons';
import { Input, Select } from 'antd';
import type { ChangeEvent } from 'react';
import {
  JOB_CATEGORIES,
  JOB_CATEGORY_TEXTS,
  JOB_TEXT_MAX,
  JOB_TYPE_TEXTS,
  JOB_TYPES,
  type JobType,
} from '#shared/jobs/job-target';
import type { NewJobForm } from '#shared/jobs/new-job';
import { t } from '#shared/text/i18n';
import { DateField } from '../../frame/widgets/date-field';
import { Field, FieldRow, Fields } from '../../frame/widgets/field';
import { Note } from '../../frame/widgets/note';
import { Segments } from '../../frame/widgets/segments';

interface FormProps {
  form: NewJobForm;
  /**
   * Gets the complete form rather than a patch, so the caller can store it as it comes.
   */
  onChange: (form: NewJobForm) => void;
}

/** Ties an input to one text of the form. */
function textField(
  { form, onChange }: FormProps,
  name: keyof NewJobForm & keyof typeof JOB_TEXT_MAX,
) {
  // Made to be spread into an input. With the name 'city' it gives the city's text, the limit for
  // cities, and a handler that replaces just the city.
  return {
    value: form[name],
    maxLength: JOB_TEXT_MAX[name],
    // The old form is spread first so that the new text wins; the other way round, typing would
    // change nothing.
    onChange: ({ target }: ChangeEvent<HTMLInputElement | HTMLTextAreaElement>) =>
      onChange({ ...form, [name]: target.value }),
  };
}

/**
 * Takes the company's label from outside because the link form calls the company optional. The
 * position is marked required in both forms.
 */
function Names({ companyLabel, ...props }: FormProps & { companyLabel: string }) {
  return (
    <FieldRow>
      <Field label={companyLabel}>
        <Input {...textField(props, 'company')} />
      </Field>
      <Field label={t('jobs.position')} required>
        <Input {...textField(props, 'position')} />
      </Field>
    </FieldRow>
  );
}

export function LinkFields(props: FormProps) {
  return (
    <Fields>
      <Field label={t('jobs.add.url')}>
        <Input placeholder="https://" {...textField(props, 'applyUrl')} />
      </Field>
      <Names companyLabel={t('jobs.add.companyOptional')} {...props} />
      <Note>{t('jobs.add.linkNote')}</Note>
    </Fields>
  );
}

/** What was recognised, to be looked over. */
export function ReviewFields(props: FormProps) {
  const { form, onChange } = props;
  // Merges into the form of this render. Two calls before the next render would both start from
  // the same form, and the second would undo the first.
  const change = (fields: Partial<NewJobForm>): void => onChange({ ...form, ...fields });
  return (
    <Fields>
      {form.redactedCount > 0 && (
        <Note tone="success" icon={<CheckCircleFilled />}>
          {t('jobs.add.redacted', { n: form.redactedCount })}
        </Note>
      )}
      <Names companyLabel={t('jobs.company')} {...props} />
      <FieldRow>
        <FieldRow>
          <Field label={t('jobs.add.city')}>
            <Input {...textField(props, 'city')} />
          </Field>
          <Field label={t('jobs.add.deadline')}>
            <DateField value={form.deadline} onChange={(deadline) => change({ deadline })} />
          </Field>
        </FieldRow>
        <Field label={t('jobs.add.type')}>
          <Segments<JobType>
            className="qv-add-job-type"
            block
            value={form.jobType}
            onChange={(jobType) => change({ jobType })}
            options={JOB_TYPES.map((value) => ({ value, label: t(JOB_TYPE_TEXTS[value]) }))}
          />
        </Field>
      </FieldRow>
      <FieldRow shares={[2, 3]}>
        <Field label={t('jobs.add.category')}>
          <Select
            value={form.positionCategory}
            onChange={(positionCategory) => change({ positionCategory })}
            options={JOB_CATEGORIES.map((value) => ({
              value,
              label: t(JOB_CATEGORY_TEXTS[value]),
            }))}
          />
        </Field>
        <Field label={t('jobs.add.urlOptional')}>
          <Input placeholder="https://" {...textField(props, 'applyUrl')} />
        </Field>
      </FieldRow>
      <Field label={t('jobs.jd')} required>
        <Input.TextArea className="qv-add-job-description" {...textField(props, 'jdContent')} />
      </Field>
    </Fields>
  );
}
