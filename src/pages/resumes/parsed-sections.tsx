/*
 * Draws what was read out of a résumé: basic facts, education, work, projects and skills. The
 * parsed data isn't relied on to have a certain shape, so values pass through readers such as
 * `fieldsOf`, `entries` and `texts` before they are drawn. The basic section is there in any case,
 * while the others vanish when they have nothing to list.
 */
import type { ReactNode } from 'react';
import { fieldsOf } from '#shared/base/is-record';
import { entries, textOrFigure as text, texts } from '#shared/resumes/fields';
import type { ParsedResume } from '#shared/resumes/resume';
import { type TextKey, t } from '#shared/text/i18n';
import { joinPresent } from '#shared/text/join-present';
import { AigcBadge } from '../frame/widgets/aigc-badge';
import { Tag } from '../frame/widgets/tag';

/**
 * Pairs of a field in `basic` and its label, in the order of the rows. A field without text gets
 * no row, so a résumé without a phone number shows no empty label.
 */
const BASIC_ROWS: readonly [field: string, label: TextKey][] = [
  ['name', 'resume.section.name'],
  ['phone', 'resume.section.phone'],
  ['email', 'resume.section.email'],
  ['workYears', 'resume.section.years'],
];

/** A parsed résumé, section by section. */
export function ParsedSections({ parsed }: { parsed: ParsedResume }) {
  const basic = fieldsOf(parsed.basic);
  // Read ahead of the drawing, because the section with its heading depends on whether any skills
  // are left.
  const skills = texts(parsed.skills);
  return (
    // biome-ignore lint/a11y/noNoninteractiveTabindex: the keyboard has to get here to scroll
    <div className="qv-parsed" tabIndex={0}>
      <section>
        <header>
          <h3>{t('resume.section.basic')}</h3>
          <AigcBadge />
        </header>
        <dl>
          {BASIC_ROWS.filter(([field]) => text(basic[field])).map(([field, label]) => (
            <div key={field}>
              <dt>{t(label)}</dt>
              <dd>{text(basic[field])}</dd>
            </div>
          ))}
        </dl>
      </section>
      <Entries title="resume.section.education" list={parsed.education}>
        {(one) => <EntryHead names={[one.school, one.major, one.degree]} period={one.period} />}
      </Entries>
      <Entries title="resume.section.work" list={parsed.experience}>
        {(one) => (
          <>
            <EntryHead names={[one.company, one.title]} period={one.period} />
            <p>{text(one.description)}</p>
          </>
        )}
      </Entries>
      <Entries title="resume.section.projects" list={parsed.projects}>
        {(one) => (
          <>
            <EntryHead names={[one.name, one.role]} />
            <Words words={texts(one.techStack)} />
            <p>{text(one.achievement) || text(one.description)}</p>
          </>
        )}
      </Entries>
      {skills.length > 0 && (
        <section>
          <h3>{t('resume.section.skills')}</h3>
          <Words words={skills} />
        </section>
      )}
    </div>
  );
}

interface EntriesProps {
  title: TextKey;
  list: unknown;
  children: (entry: Record<string, unknown>) => ReactNode;
}

/**
 * The child is a function and not an element: it is called once for each entry, so the caller
 * decides what to draw while the heading and the frame stay the same. Without entries there is no
 * heading either.
 */
function Entries({ title, list, children: draw }: EntriesProps) {
  const all = entries(list);
  if (all.length === 0) return null;
  return (
    <section>
      <h3>{t(title)}</h3>
      {all.map((entry, at) => (
        // biome-ignore lint/suspicious/noArrayIndexKey: entries have nothing but their place
        <div key={at} className="qv-parsed-entry">
          {draw(entry)}
        </div>
      ))}
    </section>
  );
}

/**
 * The fields come unchecked from the parsed data, hence `unknown` and the call of `text` on each.
 * Projects pass no period, so `text` gets undefined there.
 */
function EntryHead({ names, period }: { names: unknown[]; period?: unknown }) {
  return (
    <header>
      <strong>{joinPresent(names.map(text))}</strong>
      <span className="qv-parsed-period">{text(period)}</span>
    </header>
  );
}

/**
 * The Set drops repeated words and keeps the order of their first appearance: React, Vue, React
 * gives two tags. The word is also the key, which has to be unique among its siblings.
 */
function Words({ words }: { words: string[] }) {
  return (
    <div className="qv-parsed-words">
      {[...new Set(words)].map((word) => (
        <Tag key={word}>{word}</Tag>
      ))}
    </div>
  );
}
