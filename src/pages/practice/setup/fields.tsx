/*
 * The form fields of the practice setup page: résumé, position and company, job description, kind
 * of interview and knowledge. They keep no copy of the form. Each reads it from the shared props
 * and sends a partial change back, and only the job description field has state of its own, for
 * whether it is open. The props come from the setup form's control, with a disabled flag added.
 */
import { LoadingOutlined } from '@ant-design/icons';
import { Button, type GetRef, Input, type InputRef, Select, Switch } from 'antd';
import { type FocusEvent, type Ref, useRef, useState } from 'react';
import { flushSync } from 'react-dom';
import { Link } from 'react-router-dom';
import { INTERVIEW_JD_UI_MAX } from '#shared/jobs/prefill';
import {
  interviewerStyleLabel,
  PRACTICE_JD_MIN_USEFUL,
  PRACTICE_NAME_MAX,
  practiceJdTooShort,
  practiceTypeLabel,
} from '#shared/practice/config';
import { INTERVIEWER_STYLES, PRACTICE_TYPES } from '#shared/practice/records';
import {
  anyResumeParsing,
  isParsedResume,
  isTailoredResume,
  type Resume,
} from '#shared/resumes/resume';
import { t } from '#shared/text/i18n';
import { shortDate } from '#shared/time/local-time';
import { afterClick } from '../../frame/dom-events';
import { ActionBlockers } from '../../frame/widgets/action-blockers';
import { Chips } from '../../frame/widgets/chips';
import { Field, FieldRow } from '../../frame/widgets/field';
import { Note } from '../../frame/widgets/note';
import { Tag } from '../../frame/widgets/tag';
import { KnowledgeSelectionSection } from '../../launch/index';
import { ResumesMissing } from '../../resumes/index';
import type { SetupControl } from './use-setup-form';

export interface SetupFieldProps extends SetupControl {
  disabled: boolean;
}

/**
 * Shows one of four things, tried in order: a résumé still being parsed, the notice that the list
 * is missing, a link to upload one, or the select.
 */
export function ResumeField(props: SetupFieldProps) {
  const { form, resumes, resumesLoaded, resumesMissing, change, disabled } = props;
  const usable = resumes.filter(isParsedResume);
  // An id that no longer belongs to a parsed résumé finds nothing, and the select then falls back
  // to null and its placeholder.
  const chosen = usable.find(({ id }) => id === form.resumeId);
  // Looked for only when no résumé can be used yet, so one usable résumé is enough to offer the
  // select. The check takes a list, and a list of one tells which résumé is being parsed.
  const parsing = usable.length === 0 && resumes.find((resume) => anyResumeParsing([resume]));
  return (
    <Field
      label={t('interview.config.resume')}
      required
      note={
        chosen &&
        isTailoredResume(chosen) && <Tag tone="info">{t('interview.config.tailored')}</Tag>
      }
      hint={parsing && t('practice.config.parsingHint')}
    >
      {(control) => {
        if (parsing) {
          return (
            <div className="qv-practice-line">
              <span>{parsing.fileName}</span>
              <LoadingOutlined aria-hidden /> {t('practice.config.parsing')}
            </div>
          );
        }
        if (resumesMissing) return <ResumesMissing />;
        // Without resumesLoaded an empty list may just be on its way. That case goes on to the
        // select, which shows itself as loading.
        if (resumesLoaded && usable.length === 0) {
          return (
            <div className="qv-practice-line">
              {t('practice.config.noParsedResume')}
              <Link to="/resume">{t('interview.config.uploadResume')}</Link>
            </div>
          );
        }
        return (
          <Select
            {...control}
            value={chosen?.id ?? null}
            placeholder={t('interview.config.resumePlaceholder')}
            loading={usable.length === 0}
            disabled={disabled}
            virtual={false}
            options={usable.map((resume) => ({
              value: resume.id,
              label: <ResumeName {...resume} />,
            }))}
            onChange={(resumeId) => change({ resumeId })}
          />
        );
      }}
    </Field>
  );
}

function ResumeName(resume: Resume) {
  return (
    <>
      {resume.fileName}（{shortDate(resume.createdAt)}）{' '}
      {isTailoredResume(resume) ? (
        <Tag tone="info">{t('interview.config.tailored')}</Tag>
      ) : (
        <Tag>{t('practice.config.parsed')}</Tag>
      )}
    </>
  );
}

/**
 * The ref comes from the caller, so that code outside this component can reach the position input.
 */
export function PositionFields(props: SetupFieldProps & { positionRef: Ref<InputRef> }) {
  const { form, change, disabled, positionRef } = props;
  return (
    <FieldRow>
      <Field label={t('interview.config.position')} required>
        <Input
          ref={positionRef}
          value={form.position}
          maxLength={PRACTICE_NAME_MAX}
          placeholder={t('practice.config.positionPlaceholder')}
          disabled={disabled}
          onChange={({ target }) => change({ position: target.value })}
        />
      </Field>
      <Field label={t('practice.config.company')} note={t('practice.config.optional')}>
        <Input
          value={form.company}
          maxLength={PRACTICE_NAME_MAX}
          placeholder={t('interview.config.companyPlaceholder')}
          disabled={disabled}
          onChange={({ target }) => change({ company: target.value })}
        />
      </Field>
    </FieldRow>
  );
}

/** A pasted description is long and seldom read again, so it folds to one line. */
export function JdField({ form: { jd }, change, disabled }: SetupFieldProps) {
  const area = useRef<GetRef<typeof Input.TextArea>>(null);
  // Matters only while there is text, for an empty description shows the text area anyway. Without
  // it the first character typed would fold the field under the user's hands.
  const [isEdited, setEdited] = useState(false);

  function edit(): void {
    // The text area may not exist until this state is rendered. Flushing makes React draw it at
    // once, so the ref on the next line is filled and the focus lands.
    flushSync(() => setEdited(true));
    area.current?.focus({ cursor: 'end' });
  }
  function fold({ target }: FocusEvent): void {
    // The blur also fires when the whole window loses focus, for instance when the user goes to
    // copy text elsewhere. The field stays open then.
    if (!document.hasFocus()) return;
    // Folding moves and redraws all below it: a click that has begun there has its effect first.
    afterClick(() => setEdited(document.activeElement === target));
  }
  // Built on every render but shown only when the text counts as too short. Its n leaves out
  // surrounding white space, while the counter and the folded line use the full length: two spaces
  // and "abc" give 3 here and 5 there.
  const tooShort = {
    key: 'jdShort',
    text: t('practice.blockers.jdShort', { n: jd.trim().length, min: PRACTICE_JD_MIN_USEFUL }),
    actions: [
      { label: t('practice.blockers.jdComplete'), onClick: edit },
      {
        label: t('practice.blockers.jdClear'),
        // An empty description shows the text area by itself. edit() is still needed to put the
        // cursor there.
        onClick() {
          change({ jd: '' });
          edit();
        },
      },
    ],
  };

  return (
    <Field label={t('practice.config.jd')} extra={t('practice.config.jdHint')}>
      {(control) => (
        <>
          {jd.trim() && !isEdited ? (
            <div className="qv-practice-line">
              <span>
                {t('practice.config.jdPasted', {
                  n: jd.length.toLocaleString('en-US'),
                  jd: jd.replace(/\s+/g, ' ').trim(),
                })}
              </span>
              <Button type="link" size="small" disabled={disabled} onClick={edit}>
                {t('practice.config.edit')}
              </Button>
            </div>
          ) : (
            <>
              <Input.TextArea
                {...control}
                ref={area}
                rows={4}
                value={jd}
                maxLength={INTERVIEW_JD_UI_MAX}
                placeholder={t('practice.config.jdPlaceholder')}
                disabled={disabled}
                onChange={({ target }) => change({ jd: target.value })}
                onFocus={() => setEdited(true)}
                onBlur={fold}
              />
              <Note className="qv-practice-jd-count">{`${jd.length}/${INTERVIEW_JD_UI_MAX}`}</Note>
            </>
          )}
          <ActionBlockers items={practiceJdTooShort(jd) && !disabled ? [tooShort] : []} />
        </>
      )}
    </Field>
  );
}

export function KindFields({ form, change, disabled }: SetupFieldProps) {
  // The note is a text of its own, set into a second one. It appears as the hint only while the
  // pressure style is chosen.
  const pressureNote = t('practice.config.pressureNote', {
    note: t('practice.style.pressureNote'),
  });
  return (
    <>
      <Field label={t('practice.config.type')}>
        <Chips
          pills
          options={PRACTICE_TYPES.map((value) => ({ value, label: practiceTypeLabel(value) }))}
          value={form.practiceType}
          disabled={disabled}
          onChange={(practiceType) => change({ practiceType })}
        />
      </Field>
      <Field
        label={t('practice.config.style')}
        hint={form.interviewerStyle === 'PRESSURE' && pressureNote}
      >
        <Chips
          pills
          options={INTERVIEWER_STYLES.map((value) => ({
            value,
            label: interviewerStyleLabel(value),
          }))}
          value={form.interviewerStyle}
          disabled={disabled}
          onChange={(interviewerStyle) => change({ interviewerStyle })}
        />
      </Field>
    </>
  );
}

/**
 * Turning the switch either way empties the chosen bases, so ids picked earlier can't stay in a
 * form whose list is hidden, and turning it on starts from none.
 */
export function KnowledgeField({ form, change, disabled }: SetupFieldProps) {
  return (
    <>
      <div className="qv-practice-knowledge">
        <div>
          <strong>{t('practice.config.useKnowledge')}</strong>
          <Note>{t('practice.config.useKnowledgeDesc')}</Note>
        </div>
        <Switch
          aria-label={t('practice.config.useKnowledge')}
          checked={form.useKnowledge}
          disabled={disabled}
          onChange={(useKnowledge) => change({ useKnowledge, knowledgeBaseIds: [] })}
        />
      </div>
      {form.useKnowledge && (
        <KnowledgeSelectionSection
          value={form.knowledgeBaseIds}
          disabled={disabled}
          onChange={(knowledgeBaseIds) => change({ knowledgeBaseIds })}
        />
      )}
    </>
  );
}
