/*
 * Draws the cards that fill the tab while there is no version to show: the offer to tailor a
 * résumé, and a notice with an optional spinner. Neither holds state; the choice of a résumé and
 * the wish to generate go to the callbacks of the parent.
 */
import { Button, Select, Spin } from 'antd';
import { useNavigate } from 'react-router-dom';
import type { Resume } from '#shared/resumes/resume';
import { type TextKey, t } from '#shared/text/i18n';
import { ActionBlockers } from '../../frame/widgets/action-blockers';
import { Card } from '../../frame/widgets/card';
import { Field, Fields } from '../../frame/widgets/field';
import { ResumesMissing } from '../../resumes/index';

interface TailorIntroProps {
  /** The résumés that can be tailored, and the one of them that would be. */
  bases: readonly Resume[];
  /**
   * Undefined if there is no résumé to tailor, or none is known yet; `knowsBases` tells the two
   * apart.
   */
  baseId: string | undefined;
  /** The résumés have been read. */
  knowsBases: boolean;
  /**
   * If false, the button is disabled and a line below it says why; a résumé can still be picked.
   */
  canGenerate: boolean;
  onPick: (resumeId: string) => void;
  onGenerate: () => void;
}

/** Stands in the tab until the job has a tailored résumé. */
export function TailorIntro(props: TailorIntroProps) {
  // With a base there is a choice and a button to generate. Without one, the way to the upload
  // appears only once the résumés have been read, so that a slow read doesn't pass for having
  // none.
  const { bases, baseId, knowsBases, canGenerate, onPick, onGenerate } = props;
  const navigate = useNavigate();
  return (
    <Card
      className="qv-tailor-intro"
      variant="next"
      headingLevel={3}
      title={t('jobs.tailor.introTitle')}
    >
      <Fields>
        <p className="qv-job-aside">{t('jobs.tailor.introDesc')}</p>
        <ResumesMissing />
        {baseId ? (
          <>
            <Field label={t('jobs.tailor.baseLabel')}>
              <Select
                value={baseId}
                onChange={onPick}
                options={bases.map(({ id, fileName }) => ({ value: id, label: fileName }))}
              />
            </Field>
            <Button type="primary" disabled={!canGenerate} onClick={onGenerate}>
              {t('jobs.tailor.generateTitle')}
            </Button>
            {!canGenerate && (
              <ActionBlockers items={[{ key: 'generation', text: t('jobs.unavailable') }]} />
            )}
          </>
        ) : (
          knowsBases && (
            <>
              <div>{t('jobs.tailor.noParsedResume')}</div>
              <Button type="primary" onClick={() => navigate('/resume')}>
                {t('jobs.tailor.goUpload')}
              </Button>
            </>
          )
        )}
      </Fields>
    </Card>
  );
}

/** Says why there is nothing to work on yet. */
export function TailorNotice(props: { title?: TextKey; text: TextKey; busy?: boolean }) {
  // The card has the role of a status, so that screen readers announce it without moving the
  // focus.
  const { title, text, busy } = props;
  return (
    <Card role="status">
      <div className="qv-state">
        {busy && <Spin />}
        {title && <h3 className="qv-state-title">{t(title)}</h3>}
        <p className="qv-state-text">{t(text)}</p>
      </div>
    </Card>
  );
}
