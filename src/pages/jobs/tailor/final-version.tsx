/*
 * Shows a tailored résumé in its finished form, with buttons to export, copy, edit or generate it
 * again. The version comes from the review, and export and copy are left to the work object, while
 * editing again goes through dispatch. The preview is drawn from the outline of the parsed data,
 * section by section. The bar goes to the panel's foot and says why a new generation isn't
 * possible.
 */
import { Button, Tooltip } from 'antd';
import { type OutlineEntry, resumeOutline } from '#shared/resumes/outline';
import type { ParsedResume } from '#shared/resumes/resume';
import { type TextKey, t } from '#shared/text/i18n';
import { joinPresent } from '#shared/text/join-present';
import { ActionBlockers } from '../../frame/widgets/action-blockers';
import { Banner } from '../../frame/widgets/banner';
import { Card } from '../../frame/widgets/card';
import { PdfAigcHint } from '../../resumes/index';
import { Panel } from '../drawer/panel';
import type { VersionViewProps } from './line-review';

interface FinalVersionProps extends VersionViewProps {
  /** Whether the job has a description. */
  hasDescription: boolean;
  /**
   * Runs only if nothing blocks it, as its button is disabled otherwise.
   */
  onRegenerate: () => void;
  onGoPrep: () => void;
}

/** A tailored résumé as it is used, and the ways on from it. */
export function FinalVersion(props: FinalVersionProps) {
  const { head, review, work, canGenerate, hasDescription, dispatch } = props;
  const { version } = review;
  // Each lack adds its own entry, so a job without a description while generation is off lists
  // two. A single one is enough to disable the button.
  const blockers = [
    ...(hasDescription ? [] : [{ key: 'description', text: t('jobs.tailor.needJd') }]),
    ...(canGenerate ? [] : [{ key: 'generation', text: t('jobs.unavailable') }]),
  ];
  // The tooltip speaks of the missing description alone. With one there, its title is false and
  // nothing pops up.
  const bar = (
    <>
      <ActionBlockers items={blockers} />
      <Tooltip title={!hasDescription && t('jobs.tailor.needJd')}>
        <Button disabled={blockers.length > 0} onClick={props.onRegenerate}>
          {t('jobs.tailor.regenerate')}
        </Button>
      </Tooltip>
    </>
  );
  const goPrep = (
    <Button size="small" onClick={props.onGoPrep}>
      {t('jobs.tailor.goPrep')}
    </Button>
  );

  return (
    <Panel bar={bar}>
      {head}
      <Preview parsed={version.parsedData} />
      <div className="qv-job-controls">
        <Button
          type="primary"
          loading={work.isExporting}
          onClick={() => void work.exportPdf(version)}
        >
          {t(work.isExporting ? 'jobs.tailor.exporting' : 'jobs.tailor.exportPdf')}
        </Button>
        <Button onClick={() => void work.copyText(version)}>{t('jobs.tailor.copyText')}</Button>
        <Button onClick={() => dispatch({ type: 'reopen' })}>{t('jobs.tailor.editAgain')}</Button>
      </div>
      <PdfAigcHint />
      <Banner action={goPrep}>{t('jobs.tailor.nextHint')}</Banner>
    </Panel>
  );
}

/**
 * Leaves out sections without entries. Several skills become a list, while a single one stands as
 * plain text, since it may be a whole paragraph.
 */
function Preview({ parsed }: { parsed: ParsedResume }) {
  const { experience, projects, skills } = resumeOutline(parsed);
  // Zero only if all three are empty: one skill and nothing else gives 1, so the hint stays away.
  const isEmpty = experience.length + projects.length + skills.length === 0;
  return (
    <Card className="qv-tailor-preview">
      <Entries title="jobs.tailor.sectionExperience" entries={experience} />
      <Entries title="jobs.tailor.sectionProjects" entries={projects} />
      {skills.length > 0 && (
        <section className="qv-job-section">
          <h3>{t('jobs.tailor.sectionSkills')}</h3>
          {skills.length > 1 ? <Lines lines={skills} /> : skills}
        </section>
      )}
      {isEmpty && <p className="qv-job-aside">{t('jobs.tailor.noPreview')}</p>}
    </Card>
  );
}

// biome-ignore-start lint/suspicious/noArrayIndexKey: entries and lines have nothing but their place
function Entries({ title, entries }: { title: TextKey; entries: OutlineEntry[] }) {
  // Without this, the heading would stand over nothing.
  if (entries.length === 0) return null;
  return (
    <section className="qv-job-section">
      <h3>{t(title)}</h3>
      {entries.map(({ heading, period, bullets }, at) => (
        <div key={at}>
          <strong>{joinPresent([heading, period])}</strong>
          <Lines lines={bullets} />
        </div>
      ))}
    </section>
  );
}

/**
 * Keys are places, not texts, so two equal lines don't clash.
 */
function Lines({ lines }: { lines: string[] }) {
  return (
    <ul>
      {lines.map((line, at) => (
        <li key={at}>{line}</li>
      ))}
    </ul>
  );
}
// biome-ignore-end lint/suspicious/noArrayIndexKey: as above
