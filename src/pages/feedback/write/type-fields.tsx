/*
 * Draws the part of the feedback form that depends on the chosen type. Nothing is stored here: the
 * values, errors and handlers come from the writing object, and each keystroke goes back through
 * it into the draft, which redraws the fields. Three layouts share a few small building blocks,
 * which join the texts with the matching field of the draft. Since a change merges its patch into
 * the draft, text typed for one type is still there after switching to another and back.
 */
import {
  AlertOutlined,
  AppstoreOutlined,
  AudioOutlined,
  BookOutlined,
  BulbOutlined,
  CalendarOutlined,
  FileTextOutlined,
  HistoryOutlined,
  MessageOutlined,
  SettingOutlined,
  TrophyOutlined,
  UserOutlined,
} from '@ant-design/icons';
import { Input, Select } from 'antd';
import type { ComponentProps, ReactNode } from 'react';
import {
  FEEDBACK_CONTACT_MAX,
  FEEDBACK_CONTENT_MAX,
  FEEDBACK_CONTENT_MIN,
  FEEDBACK_MAX_SCREENSHOTS,
  type FeedbackDetail,
  feedbackLength,
} from '#shared/feedback/draft';
import {
  FEEDBACK_IMPACT_LABELS,
  FEEDBACK_MODULE_LABELS,
  type FeedbackModule,
} from '#shared/feedback/vocabulary';
import { type TextKey, t } from '#shared/text/i18n';
import { Field, FieldError, FieldRow } from '../../frame/widgets/field';
import { Note } from '../../frame/widgets/note';
import { Segments } from '../../frame/widgets/segments';
import { choicesOf } from '../choices';
import { limitedText } from '../limited-text';
import { Screenshots } from '../screenshots';
import type { Writing } from './use-draft';

/**
 * Shared with the type chips of the form, so a chip and the introduction of its type show the same
 * icon.
 */
export const TYPE_ICONS = {
  FEATURE: <BulbOutlined />,
  COMPETITOR: <TrophyOutlined />,
  AI_CONTENT: <AlertOutlined />,
};

/**
 * The full Record makes the compiler ask for an icon as soon as a module is added to the
 * vocabulary.
 */
const MODULE_ICONS: Readonly<Record<FeedbackModule, ReactNode>> = {
  interview: <AudioOutlined />,
  practice: <MessageOutlined />,
  review: <HistoryOutlined />,
  resume: <FileTextOutlined />,
  knowledge: <BookOutlined />,
  jobs: <CalendarOutlined />,
  account: <UserOutlined />,
  settings: <SettingOutlined />,
  other: <AppstoreOutlined />,
};

type Copy = readonly [label: TextKey, placeholder: TextKey];

/**
 * Checked against Copy for valid text keys, yet the literal types are kept, so a misspelt key in a
 * lookup fails to compile.
 */
const CONTENT_COPY = {
  compare: ['feedback.compare.goodLabel', 'feedback.compare.goodPlaceholder'],
  idea: ['feedback.idea.label', 'feedback.idea.placeholder'],
  aiReport: ['feedback.aiReport.label', 'feedback.aiReport.placeholder'],
  issue: ['feedback.issue.label', 'feedback.issue.placeholder'],
} as const satisfies Record<string, Copy>;

/**
 * The keys here are the names that Detail accepts. The 'link' detail is missing because the
 * comparison form draws it by hand, beside the pictures.
 */
const DETAIL_COPY = {
  product: ['feedback.compare.product', 'feedback.compare.productPlaceholder'],
  feature: ['feedback.compare.feature', 'feedback.compare.featurePlaceholder'],
  wish: ['feedback.compare.wish', 'feedback.compare.wishPlaceholder'],
  scenario: ['feedback.idea.problem', 'feedback.idea.problemPlaceholder'],
  whyUnique: ['feedback.idea.why', 'feedback.idea.whyPlaceholder'],
} as const satisfies Partial<Record<FeedbackDetail, Copy>>;

interface Props {
  writing: Writing;
}

/** What the chosen type asks for. */
export function TypeFields({ writing }: Props) {
  // Types with a layout of their own are picked out first. What remains, including a draft with no
  // type chosen yet, gets the general issue form.
  if (writing.draft.type === 'COMPETITOR') return <CompareFields writing={writing} />;
  if (writing.draft.type === 'FEATURE') return <IdeaFields writing={writing} />;
  return <IssueFields writing={writing} />;
}

function CompareFields({ writing }: Props) {
  // This input has no Field around it to carry a label and an error. It therefore names itself
  // with an aria-label, marks itself invalid and shows its own error below.
  const link = writing.detail('link');
  return (
    <>
      <Intro icon={TYPE_ICONS.COMPETITOR} text="feedback.compare.intro" />
      <Detail writing={writing} name="product" />
      <Detail writing={writing} name="feature" required />
      <Content writing={writing} copy={CONTENT_COPY.compare} />
      <Detail writing={writing} name="wish" rows={2} />
      <div className="qv-feedback-media">
        <Shots writing={writing} label="feedback.compare.media" note="feedback.compare.mediaHint" />
        <TextInput
          field={link}
          aria-label={t('feedback.compare.linkLabel')}
          aria-invalid={Boolean(link.error)}
          placeholder={t('feedback.compare.linkPlaceholder')}
        />
        {link.error && <FieldError>{link.error}</FieldError>}
      </div>
    </>
  );
}

function IdeaFields({ writing }: Props) {
  return (
    <>
      <Intro icon={TYPE_ICONS.FEATURE} text="feedback.idea.intro" />
      <Content writing={writing} copy={CONTENT_COPY.idea} />
      <Detail writing={writing} name="scenario" rows={2} required />
      <Detail writing={writing} name="whyUnique" rows={2} />
      <Shots writing={writing} label="feedback.idea.sketch" note="feedback.idea.sketchHint" />
    </>
  );
}

function IssueFields({ writing }: Props) {
  const { draft, change } = writing;
  // A report about AI content is the issue form with an introduction and other wording; the inputs
  // and the draft fields behind them are the same. The contact input below has neither error nor
  // blur handling, just a cap on its length.
  const isAiReport = draft.type === 'AI_CONTENT';
  return (
    <>
      {isAiReport && <Intro icon={TYPE_ICONS.AI_CONTENT} text="feedback.aiReport.intro" />}
      <FieldRow shares={[2, 3]}>
        <Field label={t('feedback.feature')} hint={t('feedback.featurePreselected')}>
          <Select
            prefix={<span aria-hidden>{MODULE_ICONS[draft.module]}</span>}
            options={choicesOf(FEEDBACK_MODULE_LABELS)}
            listHeight={320}
            value={draft.module}
            onChange={(module) => change({ module })}
          />
        </Field>
        <Field label={t('feedback.impact')}>
          <Segments
            block
            options={choicesOf(FEEDBACK_IMPACT_LABELS)}
            value={draft.impact}
            onChange={(impact) => change({ impact })}
          />
        </Field>
      </FieldRow>
      <Content writing={writing} copy={CONTENT_COPY[isAiReport ? 'aiReport' : 'issue']} />
      <Shots writing={writing} label="feedback.screenshotLabel" note="feedback.screenshotHint" />
      <Field label={t('feedback.contact')} note={t('feedback.contactHint')}>
        <Input
          placeholder={t('feedback.contactPlaceholder')}
          value={draft.contact}
          {...limitedText(FEEDBACK_CONTACT_MAX, feedbackLength, (contact) => change({ contact }))}
        />
      </Field>
    </>
  );
}

function Intro({ icon, text }: { icon: ReactNode; text: TextKey }) {
  return (
    <Note className="qv-feedback-intro" icon={icon}>
      {t(text)}
    </Note>
  );
}

/**
 * The counter measures with feedbackLength, the same function that the typing limit is given, so
 * the number shown and the cap agree. Ten counted characters read as "10 / " and the maximum.
 */
function Content({ writing: { content }, copy: [label, placeholder] }: Props & { copy: Copy }) {
  return (
    <Field
      label={t(label)}
      note={t('feedback.minChars', { n: FEEDBACK_CONTENT_MIN })}
      extra={`${feedbackLength(content.value)} / ${FEEDBACK_CONTENT_MAX}`}
      error={content.error}
    >
      <TextInput field={content} rows={4} placeholder={t(placeholder)} />
    </Field>
  );
}

/**
 * Here `required` just sets how the label is marked, as required or as optional. Whether an empty
 * value is an error is decided by the draft's own check, so the two have to be kept in step by
 * hand.
 */
function Detail(props: Props & { name: keyof typeof DETAIL_COPY; rows?: 2; required?: true }) {
  const { writing, name, rows, required = false } = props;
  const [label, placeholder] = DETAIL_COPY[name];
  // Built afresh on each render from the draft; a detail not yet written comes as an empty string,
  // which keeps the input controlled from the start.
  const field = writing.detail(name);
  return (
    <Field label={t(label)} required={required} optional={!required} error={field.error}>
      <TextInput field={field} rows={rows} placeholder={t(placeholder)} />
    </Field>
  );
}

/**
 * The picker hands back the whole new list, which replaces the one in the draft.
 */
function Shots({ writing, label, note }: Props & { label: TextKey; note: TextKey }) {
  return (
    <Field label={t(label)} note={t(note, { n: FEEDBACK_MAX_SCREENSHOTS })}>
      <Screenshots
        value={writing.draft.screenshots}
        onChange={(screenshots) => writing.change({ screenshots })}
      />
    </Field>
  );
}

interface TextInputProps
  extends Pick<ComponentProps<'input'>, 'id' | 'placeholder' | 'aria-label' | 'aria-invalid'> {
  /**
   * The shape that both the content and a detail of the writing object fit. `typing` holds the
   * handlers that limit the text, and `leave` runs on blur, which is when an error may first be
   * shown.
   */
  field: { value: string; typing: ReturnType<typeof limitedText>; leave(): void };
  /** Without them it is one line. */
  rows?: number | undefined;
}

function TextInput({ field, rows, ...rest }: TextInputProps) {
  // The order matters: the draft's value and the blur handler come last, so neither the passed
  // attributes nor the typing handlers can replace them. The remaining attributes, such as id and
  // the aria ones, pass through to the input.
  const props = { ...rest, ...field.typing, value: field.value, onBlur: field.leave };
  return rows ? <Input.TextArea rows={rows} {...props} /> : <Input {...props} />;
}
