/*
 * Shows a plain page for one feedback: type, text, screenshots and contact, with whatever still
 * blocks sending listed below the button. The draft from useDraft holds the fields, so each input
 * reads from it and writes back through change(). A successful submit first tells the page, which
 * then leads home, and after that reports the draft as sent.
 */
import { Button, Input } from 'antd';
import { useId, useState } from 'react';
import { Navigate } from 'react-router-dom';
import { FEEDBACK_CONTENT_MAX, FEEDBACK_CONTENT_MIN } from '#shared/feedback/draft';
import { FEEDBACK_TYPE_LABELS, type FeedbackType } from '#shared/feedback/vocabulary';
import { t } from '#shared/text/i18n';
import { ActionBlockers } from '../frame/widgets/action-blockers';
import { Card } from '../frame/widgets/card';
import { Chips } from '../frame/widgets/chips';
import { Field, Fields } from '../frame/widgets/field';
import { Page, PageHeader } from '../frame/widgets/page';
import { choicesOf } from './choices';
import { useFeedbackDrawerStore } from './drawer-store';
import { limitedText } from './limited-text';
import { Screenshots } from './screenshots';
import { useSubmit } from './use-submit';
import { useDraft } from './write/use-draft';

const { BUG, SUGGESTION, ACCOUNT, OTHER } = FEEDBACK_TYPE_LABELS;
/**
 * Serves twice: as the choices offered here and as the test of whether a draft's type is one of
 * them.
 */
const PLAIN_TYPES = { BUG, SUGGESTION, ACCOUNT, OTHER };

const NEW_DRAFT = { type: null, module: 'other', attachErrorLogs: false } as const;

/** For servers without the feedback centre, whose draft it shares. */
export function FeedbackFormPage() {
  const sentSeq = useFeedbackDrawerStore((store) => store.sentSeq);
  const [isSent, setSent] = useState(false);
  // Only while this page still stands: whoever went on to a practice during the upload stays there.
  if (isSent) return <Navigate to="/" />;
  return <PlainForm key={sentSeq} onSent={() => setSent(true)} />;
}

/** These servers take the texts as typed, and count 16-bit units. */
function PlainForm({ onSent }: { onSent: () => void }) {
  const { draft, change, noteSent } = useDraft(NEW_DRAFT);
  const { content, screenshots, contact } = draft;
  // A draft begun in the drawer may have a type that isn't offered here, such as COMPETITOR. It
  // then counts as not chosen: no chip is selected and sending is blocked, but the draft keeps its
  // type until someone picks another.
  const type = draft.type && draft.type in PLAIN_TYPES ? draft.type : null;
  const { isSubmitting, submit } = useSubmit();
  const blockersId = useId();

  const blockers = [
    ...(type ? [] : [t('feedback.error.typeRequired')]),
    ...(content.length < FEEDBACK_CONTENT_MIN
      ? [t('feedback.error.tooShort', { n: FEEDBACK_CONTENT_MIN })]
      : []),
  ];
  // Spreading false or an empty string adds no key, so without pictures or contact the request has
  // neither field, rather than an empty one.
  const optional = { ...(screenshots.length > 0 && { screenshots }), ...(contact && { contact }) };

  async function send(): Promise<void> {
    // Without a truthy result from submit nothing is marked as sent, so the draft stays and can be
    // sent again.
    if (!type || !(await submit({ type, content, ...optional }))) return;
    // If the page was left during the upload, this sets state on an unmounted component and leads
    // nobody away. The draft must still be reported as sent, and this closure holds it as it stood
    // when the button was pressed.
    onSent();
    noteSent(draft);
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
                onChange={(chosen) => change({ type: chosen })}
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
              {...limitedText(
                FEEDBACK_CONTENT_MAX,
                (text) => text.length,
                (text) => change({ content: text }),
              )}
            />
          </Field>
          <Field label={t('feedback.legacy.screenshots')}>
            <Screenshots
              value={screenshots}
              onChange={(chosen) => change({ screenshots: chosen })}
            />
          </Field>
          <Field label={t('feedback.legacy.contact')}>
            <Input
              placeholder={t('feedback.legacy.contactPlaceholder')}
              value={contact}
              onChange={({ target }) => change({ contact: target.value })}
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
