import { Button } from 'antd';
import { useEffect, useId, useState } from 'react';
import { useNavigate } from 'react-router-dom';
import { readStored, tryToStore } from '#shared/base/page-storage';
import {
  NO_QUESTION_REASONS,
  type NoQuestionReason,
  noQuestionAskedKey,
  splitCheckList,
} from '#shared/interview/no-question-reason';
import { type TextKey, t } from '#shared/text/i18n';
import { productEvents } from '../../frame/api/product-events/product-events';
import { tryCore } from '../../frame/bridge';
import { Banner } from '../../frame/widgets/banner';
import { Card } from '../../frame/widgets/card';
import { Chip } from '../../frame/widgets/chips';
import { CloseButton } from '../../frame/widgets/close-button';

const LABELS: Record<NoQuestionReason, TextKey> = {
  'no-sound': 'history.detail.noQuestion.noSound',
  'just-trying': 'history.detail.noQuestion.justTrying',
  other: 'history.detail.noQuestion.other',
};

type Step = 'asking' | 'no-sound' | 'thanks' | 'closed';

/** Asks, on the first visit only, why a short interview had no question. */
export function NoQuestionReasonCard({ interviewId }: { interviewId: string }) {
  const navigate = useNavigate();
  const questionId = useId();
  const askedKey = noQuestionAskedKey(interviewId);
  const [step, setStep] = useState<Step>(() =>
    readStored(localStorage, askedKey) === '1' ? 'closed' : 'asking',
  );
  useEffect(() => void tryToStore(localStorage, askedKey, '1'), [askedKey]);

  function choose(reason: NoQuestionReason): void {
    productEvents.track('interview.no_question_reason', { reason });
    setStep(reason === 'no-sound' ? reason : 'thanks');
  }

  function openSoundSettings(): void {
    void tryCore('permission:open-sound-settings');
    setStep('thanks');
  }

  if (step === 'closed') return null;
  if (step === 'thanks')
    return <Banner tone="success">{t('history.detail.noQuestion.thanks')}</Banner>;
  return (
    <Card
      className="qv-no-question"
      title={<span id={questionId}>{t('history.detail.noQuestion.ask')}</span>}
      extra={
        <CloseButton
          label={t('history.detail.noQuestion.close')}
          onClick={() => setStep('closed')}
        />
      }
    >
      {/* No radio buttons: an arrow key on its way to the last reason would send the second. */}
      <fieldset className="qv-chips" aria-labelledby={questionId}>
        {NO_QUESTION_REASONS.map((reason) => (
          <Chip
            key={reason}
            aria-pressed={reason === step}
            data-chosen={reason === step}
            onClick={() => choose(reason)}
          >
            {t(LABELS[reason])}
          </Chip>
        ))}
      </fieldset>
      {step === 'no-sound' && (
        <>
          <SoundCheckList />
          <div className="qv-no-question-ways">
            <Button size="small" onClick={openSoundSettings}>
              {t('audio.permission.openSystemSettings')}
            </Button>
            <Button size="small" onClick={() => navigate('/settings?section=devices')}>
              {t('floating.silence.openAudio')}
            </Button>
          </div>
        </>
      )}
    </Card>
  );
}

function SoundCheckList() {
  const advice = t('floating.silence.noSoundBody');
  const list = splitCheckList(advice);
  return (
    <>
      <p>{list?.lead ?? advice}</p>
      {list && (
        <ol>
          {list.items.map((item) => (
            <li key={item}>{item}</li>
          ))}
        </ol>
      )}
    </>
  );
}
