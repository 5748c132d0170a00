/*
 * Lets a person mark an excerpt of a version as their own experience, list such marks, revoke
 * them, and ask what became of an earlier request. A POST goes through writeOnce, so confirm runs
 * only for an operation id that isn't on record yet. Revoking stamps revokedAt and leaves the fact
 * in knowledge.facts. The handlers get their caller from visitor, which first finishes the
 * processing that is due, so sourceStatusOf judges by the present state.
 */
import { createHash, randomUUID } from 'node:crypto';
import {
  type FactOperation,
  factInput,
  type PersonalFactInput,
  type ResumeProjects,
  type StoredFact,
} from '#shared/knowledge/facts';
import { isParsedResume } from '#shared/resumes/resume';
import { read } from '../../body';
import { wireTime } from '../../clock';
import { ownedBy, ownRecord } from '../../owned';
import type { Caller } from '../../people/sessions';
import { type Endpoints, Refusal } from '../../routes';
import type { World } from '../../world';
import { operationOf, writeOnce } from './operations';
import { LIMITS, pageAfter, type StoredDocument, type StoredVersion, visitor } from './records';

/**
 * Date.parse takes a date without a time as midnight UTC, so the stored day doesn't shift with the
 * server's time zone.
 */
const storedDay = (day: string): string => wireTime(Date.parse(day));

/** The passages that people have confirmed as their own experience. */
export function factEndpoints(world: World): Endpoints {
  const { knowledge, clock } = world;

  /** A project's id follows from what it says: one that is rewritten is another one. */
  function projectsOf(caller: Caller, resumeId: string | undefined): ResumeProjects {
    const resume = ownRecord(caller, world.resumes, resumeId, '简历不存在');
    const all = (isParsedResume(resume) && resume.parsedData?.projects) || [];
    // The index counts entries that are dropped too, and it goes into the hash, so moving a
    // project changes its id, while a change of period alone doesn't. If the second of three
    // projects has a blank role, the ids are made with 0 and 2, and unavailableCount is 1.
    const projects = all.flatMap(({ name, role, period = null }, index) => {
      const digest = createHash('sha256').update(JSON.stringify([resumeId, index, name, role]));
      return name?.trim() && role?.trim()
        ? { id: `project-${digest.digest('hex')}`, name, role, period }
        : [];
    });
    const status = isParsedResume(resume) ? 'AVAILABLE' : 'UNAVAILABLE';
    return {
      resumeId: resume.id,
      status,
      projects,
      unavailableCount: all.length - projects.length,
    };
  }

  // Makes its checks before it stores anything. A refusal thrown here passes through writeOnce
  // before the operation is recorded, so the same operation id can be tried again.
  function confirm(caller: Caller, version: StoredVersion, sent: PersonalFactInput): StoredFact {
    const { start, end, resumeId, resumeProjectId = null } = sent;
    // The end is exclusive: 2 and 5 on "abcdef" give "cde". slice cuts off offsets beyond the text
    // without an error, and the comparison with expectedExcerpt then notices the difference.
    const excerpt = version.content.text.slice(start, end);
    if (
      sourceStatusOf(version.document, version.id) !== 'CURRENT' ||
      excerpt !== sent.expectedExcerpt
    ) {
      throw new Refusal(409, '资料内容已变化');
    }
    if (
      resumeId &&
      !projectsOf(caller, resumeId).projects.some(({ id }) => id === resumeProjectId)
    ) {
      // A resume without a project id ends here as well, since null equals no project's id.
      throw new Refusal(409, '简历项目已变化');
    }
    // Revoked facts don't count, so revoking one makes room again: with 99 standing a new one is
    // taken, with 100 it is refused.
    const standing = ownedBy(caller, knowledge.facts).filter(({ revokedAt }) => !revokedAt);
    if (standing.length >= LIMITS.personalFacts) throw new Refusal(409, '经历标记已达上限');
    const fact: StoredFact = {
      id: randomUUID(),
      ownerId: version.ownerId,
      versionId: version.id,
      startOffset: start,
      endOffset: end,
      excerpt,
      project: sent.project,
      role: sent.role,
      startedOn: storedDay(sent.startedOn),
      endedOn: sent.endedOn && storedDay(sent.endedOn),
      confirmedAt: wireTime(clock.now()),
      revokedAt: null,
      boundResumeId: resumeId ?? null,
      resumeProjectId,
    };
    // Goes to the front, because lists are paged in stored order and are meant to be newest first.
    knowledge.facts.unshift(fact);
    return fact;
  }

  return {
    'GET /knowledge/resumes/{id}/projects': (call) =>
      projectsOf(visitor(world, call), call.params.id),

    'POST /knowledge/versions/{id}/facts': (call) => {
      const caller = visitor(world, call);
      const version = ownRecord(caller, knowledge.versions, call.params.id, '资料不存在');
      const sent = read(factInput, call.body);
      const id = writeOnce(knowledge, caller, 'FACT', sent.operationId, () =>
        confirm(caller, version, sent),
      );
      return ownRecord(caller, knowledge.facts, id, '经历标记不存在');
    },

    'GET /knowledge/documents/{id}/versions/{version}/facts': (call) => {
      const { id, document } = ownRecord(
        visitor(world, call),
        knowledge.versions,
        call.params.version,
        '资料不存在',
      );
      // Nothing filters on revokedAt, so revoked facts are listed too.
      const { items, nextCursor } = pageAfter(
        knowledge.facts.filter(({ versionId }) => versionId === id),
        call,
      );
      return {
        protocolVersion: 1,
        documentId: document.id,
        versionId: id,
        facts: items,
        nextCursor,
      };
    },

    'DELETE /knowledge/facts/{id}': (call) => {
      const fact = ownRecord(
        visitor(world, call),
        knowledge.facts,
        call.params.id,
        '经历标记不存在',
      );
      // A second DELETE keeps the time of the first one and gets the same reply.
      fact.revokedAt ??= wireTime(clock.now());
      return { revoked: true };
    },

    'GET /knowledge/fact-operations/{op}': (call): FactOperation => {
      const { op: operationId = '' } = call.params;
      const { id } = operationOf(knowledge, visitor(world, call), operationId, 'FACT');
      // The operation outlives its fact. Once forgetDocuments has dropped the fact, both lookups
      // find nothing, and the reply is UNAVAILABLE with null ids.
      const fact = knowledge.facts.find((one) => one.id === id);
      const version = knowledge.versions.find((one) => one.id === fact?.versionId);
      const standing = fact?.revokedAt ? 'REVOKED' : 'RECORDED';
      return {
        protocolVersion: 1,
        operationId,
        outcome: fact ? standing : 'UNAVAILABLE',
        sourceStatus: version ? sourceStatusOf(version.document, version.id) : null,
        factId: fact?.id ?? null,
        versionId: version?.id ?? null,
        documentId: version?.document.id ?? null,
        baseId: version?.document.baseId ?? null,
      };
    },
  };
}

/**
 * DISABLED comes before the comparison of versions. While a newer version is still being
 * processed, the older one stays CURRENT, as currentVersionId moves only on success.
 */
function sourceStatusOf({ enabled, currentVersionId }: StoredDocument, versionId: string) {
  if (!enabled) return 'DISABLED';
  return currentVersionId === versionId ? 'CURRENT' : 'HISTORICAL';
}
