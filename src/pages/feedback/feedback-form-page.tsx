import { Button, Input } from 'antd';
import { useId, useState } from 'react';
import { Navigate } from 'react-router-dom';
import { FEEDBACK_CONTENT_MAX, FEEDBACK_CONTENT_MIN } from '#shared/feedback/draft';
import { FEEDBACK_TYPE_LABELS, type FeedbackType } from '#shared/feedback/vocabulary';
import { t } from '#shared/text/i18n';
import {
  type FormName,
  readKeptForm,
  useKeptForm,
  useRecalledForm,
} from '../frame/session/form-memory';
import { ActionBlockers } from '../frame/widgets/action-blockers';
import { Card } from '../frame/widgets/card';
import { Chips } from '../frame/widgets/chips';
import { Field, Fields } from '../frame/widgets/field';
import { Page, PageHeader } from '../frame/widgets/page';
import { choicesOf } from './choices';
import { limitedText } from './limited-text';
import { Screenshots } from './screenshots';
import { useSubmit } from './use-submit';

const { BUG, SUGGESTION, ACCOUNT, OTHER } = FEEDBACK_TYPE_LABELS;
const PLAIN_TYPES = { BUG, SUGGESTION, ACCOUNT, OTHER };

interface PlainDraft {
  type: FeedbackType | null;
  content: string;
  screenshots: string[];
  contact: string;
}

const KEPT_DRAFT: FormName<PlainDraft> = 'plain feedback';

/** For servers without the feedback centre. They take the texts as typed, and count 16-bit units. */
export function FeedbackFormPage() {
  const kept = useRecalledForm(KEPT_DRAFT)?.state;
  const [type, setType] = useState(kept?.type ?? null);
  const [content, setContent] = useState(kept?.content ?? '');
  const [screenshots, setScreenshots] = useState(kept?.screenshots ?? []);
  const [contact, setContact] = useState(kept?.contact ?? '');
  const forget = useKeptForm(
    KEPT_DRAFT,
    { type, content, screenshots, contact },
    { outlivesPage: true, holdsUnsaved: Boolean(content || contact || screenshots.length > 0) },
  );
  const [isSent, setSent] = useState(false);
  const { isSubmitting, submit } = useSubmit();
  const blockersId = useId();
  // Only while this page still stands: whoever went on to a practice during the upload stays there.
  if (isSent) return <Navigate to="/" />;

  const blockers = [
    ...(type ? [] : [t('feedback.error.typeRequired')]),
    ...(content.length < FEEDBACK_CONTENT_MIN
      ? [t('feedback.error.tooShort', { n: FEEDBACK_CONTENT_MIN })]
      : []),
  ];
  const optional = { ...(screenshots.length > 0 && { screenshots }), ...(contact && { contact }) };

  async function send(): Promise<void> {
    if (!type || !(await submit({ type, content, ...optional }))) return;
    if (readKeptForm(KEPT_DRAFT)?.content === content) forget();
    setSent(true);
  }

  return (
    <Page width={720}>
      <PageHeader title={t('feedback.title')} />
      <Card>
        <Fields>
          <Field label={t('feedback.legacy.typeRequired')}>
            {() => (
              <Chips<FeedbackType>
                aria-label={t('feedback.legacy.typeLabel')}
                options={choicesOf(PLAIN_TYPES)}
                value={type}
                onChange={setType}
              />
            )}
          </Field>
          <Field
            label={t('feedback.legacy.descRequired')}
            hint={`${content.length}/${FEEDBACK_CONTENT_MAX}`}
          >
            <Input.TextArea
              rows={5}
              placeholder={t('feedback.legacy.descPlaceholder')}
              value={content}
              {...limitedText(FEEDBACK_CONTENT_MAX, (text) => text.length, setContent)}
            />
          </Field>
          <Field label={t('feedback.legacy.screenshots')}>
            <Screenshots value={screenshots} onChange={setScreenshots} />
          </Field>
          <Field label={t('feedback.legacy.contact')}>
            <Input
              placeholder={t('feedback.legacy.contactPlaceholder')}
              value={contact}
              onChange={({ target }) => setContact(target.value)}
            />
          </Field>
        </Fields>
      </Card>
      <div>
        <Button
          type="primary"
          disabled={blockers.length > 0 || isSubmitting}
          aria-describedby={blockers.length > 0 ? blockersId : undefined}
          onClick={send}
        >
          {t(isSubmitting ? 'feedback.legacy.submitting' : 'feedback.submit')}
        </Button>
      </div>
      <ActionBlockers id={blockersId} items={blockers.map((text) => ({ key: text, text }))} />
    </Page>
  );
}
