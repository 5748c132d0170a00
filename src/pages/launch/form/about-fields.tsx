/*
 * Renders the resume, position, company and job description inputs of the launch form. The values
 * live with the caller: a field shows its part of `form` and hands `change` a patch with just its
 * own key. Position and company share one text input with a list of suggestions, which takes care
 * that typed text isn't swapped for a suggestion the user didn't ask for.
 */
import { AutoComplete, Input, type RefSelectProps, Select } from 'antd';
import { type KeyboardEvent, type Ref, useRef, useState } from 'react';
import { Link } from 'react-router-dom';
import type { InterviewSuggestions } from '#shared/api/interview';
import { INTERVIEW_JD_UI_MAX } from '#shared/jobs/prefill';
import { matchingSuggestions } from '#shared/launch/launch-form';
import { isParsedResume, isTailoredResume } from '#shared/resumes/resume';
import { t } from '#shared/text/i18n';
import { shortDate } from '#shared/time/local-time';
import { Field, type FieldControlProps, FieldRow } from '../../frame/widgets/field';
import { Tag } from '../../frame/widgets/tag';
import { ResumesMissing } from '../../resumes/index';
import type { LaunchFormControl } from './use-launch-form';

/** The fields that say what the interview is about. */

export function ResumeField(props: LaunchFormControl) {
  const { form, resumes, knowsResumes, lacksResumes, change } = props;
  // The form may hold an id that the list lacks, for instance while the list is still empty.
  // `chosen` is then undefined and the select shows its placeholder, but the id in the form is
  // left alone.
  const chosen = resumes.find(({ id }) => id === form.resumeId);
  return (
    <Field
      label={t('interview.config.resume')}
      required
      note={
        chosen &&
        isTailoredResume(chosen) && <Tag tone="info">{t('interview.config.tailored')}</Tag>
      }
    >
      {(control) => {
        if (lacksResumes) return <ResumesMissing />;
        // An empty list means "no resume" only once `knowsResumes` is true. Until then the select
        // is shown with its spinner, so that nobody is sent off to upload a resume that is merely
        // still loading.
        return knowsResumes && resumes.length === 0 ? (
          <div className="qv-launch-no-resume">
            {t('interview.config.noResume')}
            <Link to="/resume">{t('interview.config.uploadResume')}</Link>
          </div>
        ) : (
          <Select
            {...control}
            value={chosen?.id ?? null}
            placeholder={t('interview.config.resumePlaceholder')}
            loading={!knowsResumes && resumes.length === 0}
            virtual={false}
            options={resumes.filter(isParsedResume).map(({ id, fileName, createdAt }) => ({
              value: id,
              label: `${fileName}（${shortDate(createdAt)}）`,
            }))}
            onChange={(resumeId) => change({ resumeId })}
          />
        );
      }}
    </Field>
  );
}

/**
 * While `suggestions` is undefined both inputs work as plain text fields, because an empty list of
 * options keeps the dropdown shut.
 */
interface JobFieldsProps extends Pick<LaunchFormControl, 'form' | 'change'> {
  suggestions: InterviewSuggestions | undefined;
  positionRef: Ref<RefSelectProps>;
}

export function JobFields({ form, change, suggestions, positionRef }: JobFieldsProps) {
  return (
    <>
      <FieldRow>
        <Field label={t('interview.config.position')} required>
          <SuggestedInput
            ref={positionRef}
            value={form.position}
            suggestions={suggestions?.positions ?? []}
            placeholder={t('interview.config.positionPlaceholder')}
            onChange={(position) => change({ position })}
          />
        </Field>
        <Field label={t('interview.config.company')}>
          <SuggestedInput
            value={form.company}
            suggestions={suggestions?.companies ?? []}
            placeholder={t('interview.config.companyPlaceholder')}
            onChange={(company) => change({ company })}
          />
        </Field>
      </FieldRow>
      <Field
        className="qv-launch-jd"
        label={t('interview.config.jd')}
        hint={`${form.jd.length}/${INTERVIEW_JD_UI_MAX}`}
      >
        <Input.TextArea
          rows={4}
          value={form.jd}
          maxLength={INTERVIEW_JD_UI_MAX}
          placeholder={t('interview.config.jdPlaceholder')}
          onChange={({ target }) => change({ jd: target.value })}
        />
      </Field>
    </>
  );
}

interface SuggestedInputProps extends FieldControlProps {
  /**
   * An ordinary prop here: it travels in the rest of the props to the `AutoComplete`, which gives
   * the caller a handle on the input.
   */
  ref?: Ref<RefSelectProps>;
  value: string;
  suggestions: readonly string[];
  placeholder: string;
  onChange(value: string): void;
}

/** The list chooses an option by itself that begins as the text does, which can't hold this. */
const NEVER_TYPED = '\n';

/** What was typed stays, unless a suggestion is clicked, or reached by the arrows and then entered. */
function SuggestedInput({ suggestions, onChange, ...input }: SuggestedInputProps) {
  // Says that the list may show, not that it does: it also needs options. When the text stops
  // matching and then matches again, the list comes back without a new focus, since this has
  // stayed true.
  const [isOpen, setOpen] = useState(false);
  // One object for the life of the input, changed in place by the key and activation handlers.
  // Both are read only inside handlers, so a change needs no render.
  const arrows = useRef({ justPressed: false, haveChosen: false }).current;
  // The prefix goes on here and comes off in `onChange`: a click on "Engineer" reports
  // "\nEngineer", and the form gets "Engineer". Typed text has no prefix and passes through as it
  // is.
  const options = matchingSuggestions(suggestions, input.value).map((label) => ({
    value: NEVER_TYPED + label,
    label,
  }));

  // Decides whether Enter belongs to the list or to the text. ArrowDown sets `justPressed`, the
  // list then activates an option, `onActive` sets `haveChosen`, and the following Enter is let
  // through to pick it. If the pointer activated the option, `haveChosen` is false and Enter just
  // closes the list, leaving the text.
  function onKeyDown(event: KeyboardEvent): void {
    const { key } = event;
    // Set anew on every key, so that an activation after typing a letter isn't put down to an
    // arrow pressed before it.
    arrows.justPressed = key === 'ArrowDown' || key === 'ArrowUp';
    if (key !== 'Tab' && (key !== 'Enter' || arrows.haveChosen)) return;
    // The list hears of the key next, and would take what the pointer rests on, too.
    event.stopPropagation();
    // An input method's own Enter ends a word, and not yet the text.
    if (!event.nativeEvent.isComposing) setOpen(false);
  }
  return (
    <AutoComplete
      {...input}
      options={options}
      defaultActiveFirstOption={false}
      virtual={false}
      open={isOpen && options.length > 0}
      onChange={(value) => onChange(value.replace(NEVER_TYPED, ''))}
      onInputKeyDown={onKeyDown}
      onActive={() => {
        // One arrow press accounts for one activation. As the flag is cleared at once, moving the
        // pointer onto another option afterwards sets `haveChosen` back to false.
        arrows.haveChosen = arrows.justPressed;
        arrows.justPressed = false;
      }}
      onOpenChange={setOpen}
      onFocus={() => setOpen(true)}
      onBlur={() => setOpen(false)}
    />
  );
}
