/*
 * Lets the user pick a résumé, runs an analysis of it against the job's description and shows what
 * came out. The match hook holds the choice, the running state and the analysis, while this code
 * turns them into blockers, labels and lists. A result also opens the way on to tailoring. A job
 * without a description gets a banner in place of all this.
 */
import { Button, Select } from 'antd';
import { useNavigate } from 'react-router-dom';
import type { JobTargetCapabilities } from '#shared/api/capabilities';
import { matchLevelText } from '#shared/jobs/board';
import {
  hasDescription,
  type JobMatchAnalysis,
  type JobTargetDetail,
  type MatchItem,
  type MatchLevel,
  type MatchResult,
} from '#shared/jobs/job-target';
import { text } from '#shared/resumes/fields';
import { isTailoredResume, type Resume } from '#shared/resumes/resume';
import { shortTimeText } from '#shared/resumes/resume-group';
import { type TextKey, t } from '#shared/text/i18n';
import { joinPresent } from '#shared/text/join-present';
import { type ActionBlocker, ActionBlockers } from '../../frame/widgets/action-blockers';
import { AigcBadge } from '../../frame/widgets/aigc-badge';
import { Banner } from '../../frame/widgets/banner';
import { Field } from '../../frame/widgets/field';
import { StatusDot } from '../../frame/widgets/status-dot';
import { Tag } from '../../frame/widgets/tag';
import type { Tone } from '../../frame/widgets/tone';
import { ResumesMissing } from '../../resumes/index';
import { Panel } from './panel';
import type { JobChanged } from './use-job';
import { useMatch } from './use-match';

/**
 * Levels not named here look up undefined, so their tag is given no tone.
 */
const LEVEL_TONES: Partial<Record<MatchLevel, Tone>> = { HIGH: 'success', MEDIUM: 'info' };

/** Each list of a result with its title, the words beside that, and its colour. */
const MATCH_SECTIONS: readonly [Exclude<keyof MatchResult, 'level'>, TextKey, TextKey, Tone][] = [
  ['matched', 'jobs.match.matched', 'jobs.match.itemCount', 'success'],
  ['unstated', 'jobs.match.unstated', 'jobs.match.unstatedHint', 'info'],
  ['missing', 'jobs.match.missing', 'jobs.match.missingHint', 'error'],
];

interface JobMatchPanelProps {
  job: JobTargetDetail;
  caps: JobTargetCapabilities | null;
  onChanged: JobChanged;
  onTailor: () => void;
}

export function JobMatchPanel({ job, caps, onChanged, onTailor }: JobMatchPanelProps) {
  const { usable, lacksResume, resumeId, analysis, running, run, pick } = useMatch(job, onChanged);
  const navigate = useNavigate();
  // Has to stay below the hooks: React needs the same hooks in the same order on each render, and
  // a description may be added while the panel is mounted.
  if (!hasDescription(job)) return <Banner>{t('jobs.match.noJd')}</Banner>;

  // Both reasons can hold at once and are then listed together. One is enough to disable the run
  // button.
  const blockers: ActionBlocker[] = [];
  if (lacksResume) {
    const upload = { label: t('jobs.match.uploadResume'), onClick: () => navigate('/resume') };
    blockers.push({ key: 'resume', text: t('jobs.match.noResume'), actions: [upload] });
  }
  // Capabilities that are still null count as unavailable here, so a run waits for an explicit
  // true.
  if (caps?.generationAvailable !== true) {
    blockers.push({ key: 'generation', text: t('jobs.unavailable') });
  }
  const runLabel = analysis ? 'jobs.match.reanalyze' : 'jobs.match.analyze';
  const tailorButton = (
    <Button type="primary" onClick={onTailor}>
      {t('jobs.match.tailor')}
    </Button>
  );

  // An id that is not among the usable résumés becomes null: with r1 and r2 usable and r9 chosen,
  // the select has no value rather than a bare "r9". The run button is primary until there is an
  // analysis; then the tailor button in the bar takes over that part. Blockers are not listed
  // during a run, though the button stays disabled by them.
  return (
    <Panel bar={analysis && tailorButton}>
      <Field label={t('jobs.match.resumeLabel')} extra={analysis && ageOf(analysis)}>
        {(control) => (
          <div className="qv-job-controls">
            <Select
              {...control}
              placeholder={t('jobs.match.resumeLabel')}
              value={usable.find(({ id }) => id === resumeId)?.id ?? null}
              onChange={pick}
              options={usable.map((resume) => ({ value: resume.id, label: nameOf(resume) }))}
            />
            <Button
              type={analysis ? 'default' : 'primary'}
              loading={running}
              disabled={blockers.length > 0}
              onClick={run}
            >
              {t(running ? 'jobs.match.analyzing' : runLabel)}
            </Button>
          </div>
        )}
      </Field>
      <ResumesMissing />
      {!running && <ActionBlockers items={blockers} />}
      {analysis && <Findings result={analysis.result} />}
    </Panel>
  );
}

function Findings({ result }: { result: MatchResult }) {
  // Unstated requirements take precedence in the headline: 5 matched and 2 unstated give the
  // unstated text with 2, while 5 and 0 give the matched text with 5. The missing ones are not
  // counted there, but do get a section below if there are some.
  const { level, matched, unstated } = result;
  return (
    <>
      <div className="qv-match-level">
        <span className="qv-job-aside">{t('jobs.match.level')}</span>
        <Tag tone={LEVEL_TONES[level]}>{matchLevelText(level)}</Tag>
        <strong>
          {unstated.length > 0
            ? t('jobs.match.unstatedCount', { n: unstated.length })
            : t('jobs.match.matchedCount', { n: matched.length })}
        </strong>
        <AigcBadge />
      </div>
      {MATCH_SECTIONS.filter(([list]) => result[list].length > 0).map(
        ([list, title, hint, tone]) => (
          <section key={list} className="qv-job-section qv-match-section">
            <h3>
              <StatusDot tone={tone}>{t(title)}</StatusDot>{' '}
              <small>{t(hint, { n: result[list].length })}</small>
            </h3>
            <ul className="qv-job-rows">
              {result[list].map((item, at) => (
                // biome-ignore lint/suspicious/noArrayIndexKey: a requirement may be named twice
                <Finding key={at} {...item} />
              ))}
            </ul>
          </section>
        ),
      )}
    </>
  );
}

function Finding({ requirement, evidence, suggestion }: MatchItem) {
  // Evidence is wrapped in its phrase before joining, so an item without it does not get an empty
  // phrase. With neither evidence nor suggestion, the second line is left out.
  const detail = joinPresent([evidence && t('jobs.match.evidence', { evidence }), suggestion]);
  return (
    <li>
      <div>
        {text(requirement)}
        {detail && <div className="qv-job-aside">{text(detail)}</div>}
      </div>
    </li>
  );
}

function nameOf(resume: Resume): string {
  // Marks a tailored résumé in the select, where it stands in one list with the others.
  const name = resume.fileName;
  return isTailoredResume(resume) ? t('jobs.match.tailoredName', { name }) : name;
}

/** Both texts begin with the dot that parts them. */
function ageOf({ createdAt, stale }: JobMatchAnalysis): string {
  const made = t('jobs.match.analyzedAt', { date: shortTimeText(createdAt) });
  // The pattern is anchored, so just the leading dot goes: " · made · stale" becomes "made ·
  // stale", and the dot between the two parts stays.
  return `${made}${stale ? t('jobs.match.stale') : ''}`.replace(/^ · /, '');
}
