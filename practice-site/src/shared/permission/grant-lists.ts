import { MEMBER_KIND } from '@velmora/core/permission/grantee-kinds';
import type { Grant, Grantee, SentGrant } from '@velmora/core/permission/permission-answer';
import { EDIT_PERMISSION } from '@velmora/core/permission/permission-sets';
import { invalid } from '../../kit/refusal';
import type { Site } from '../../kit/site';
import { isProjectMember } from '../projects';
import { ALL_MEMBERS_KIND, candidatesIn, describeGrantee, groupOf, type Belonging } from './grantees';
import type { PermissionKind } from './permission-kind';

export interface GrantListRow {
  /** The kind's name and the thing's id, joined by a colon. */
  id: string;
  grants: SentGrant[];
}

export type GrantLists = ReturnType<typeof grantListsOf>;

/** Stores and checks the Grant Lists of one kind of thing, and makes the lists of new and of moved things. */
export function grantListsOf(kind: PermissionKind) {
  const keyOf = (id: string) => `${kind.name}:${id}`;
  const admits = (granteeKind: string) =>
    kind.grantees?.some((family) => family === (groupOf(granteeKind)?.under ?? granteeKind)) ?? true;

  const candidates = (site: Site, belonging: Belonging) =>
    candidatesIn(site, belonging).filter((candidate) => admits(candidate.kind));

  /**
   * Whether the list of a thing in this place may contain the grantee. Any person with an account is accepted, even one
   * who is not a member of the project.
   */
  const accepts = (site: Site, belonging: Belonging, row: Grantee) =>
    row.kind === MEMBER_KIND
      ? admits(row.kind) && site.tables.people.get(row.id) !== undefined
      : candidates(site, belonging).some((candidate) => isSame(candidate, row));

  const groupRows = (site: Site, belonging: Belonging, words: PermissionKind['starting'] = {}): SentGrant[] =>
    candidates(site, belonging).flatMap((candidate) => {
      const held =
        groupOf(candidate.kind) && (candidate.kind === ALL_MEMBERS_KIND ? words.members : words.executors);
      return held ? [{ kind: candidate.kind, id: candidate.id, words: [...held] }] : [];
    });

  const starting = (site: Site, belonging: Belonging) => groupRows(site, belonging, kind.starting);

  return {
    admits,
    candidates,
    starting,
    get: (site: Site, id: string) =>
      kind.listOfOtherKind?.(site, id) ?? site.tables.grantLists.get(keyOf(id))?.grants ?? [],
    set(site: Site, id: string, grants: SentGrant[]): void {
      if (!kind.listOfOtherKind?.(site, id)) site.tables.grantLists.put({ id: keyOf(id), grants });
    },
    remove: (site: Site, id: string) => void site.tables.grantLists.remove(keyOf(id)),

    /** Returns the list of a thing that moves to another place. */
    moved(site: Site, list: SentGrant[], to: Belonging): SentGrant[] {
      if (kind.move === 'replace') return starting(site, to);
      if (kind.move !== 'keep') return [];
      const kept = list.filter((row) => !groupOf(row.kind) && accepts(site, to, row));
      return [...kept, ...groupRows(site, to, { executors: [EDIT_PERMISSION] })];
    },

    /**
     * Returns the list to store, or throws a 422. A row that was already in `unchanged` may stay, even if its grantee
     * can no longer be chosen in this place.
     */
    checked(site: Site, sent: SentGrant[], belonging: Belonging, unchanged: SentGrant[]): SentGrant[] {
      sent.forEach((row, at) => {
        const refuse = (why: string) => invalid({ [`grants.${at}`]: [why] });
        const isKnown = (word: string) => kind.rights.some(({ value }) => value === word);
        const stays = unchanged.some(
          (old) => isSame(old, row) && row.words.every((word) => old.words.includes(word)),
        );
        if (row.words.length === 0 || !row.words.every(isKnown)) throw refuse('請替每個對象選擇權限。');
        if (sent.findIndex((other) => isSame(other, row)) !== at) throw refuse('同一個對象只能出現一次。');
        if (!stays && !accepts(site, belonging, row)) throw refuse('清單裡有不能放在這個位置的對象。');
      });
      return sent;
    },

    /** Returns a list in the form that clients read. */
    described: (site: Site, list: SentGrant[], projectId: string | null): Grant[] =>
      list.flatMap((row) => {
        const named = describeGrantee(site, row, projectId);
        const member = projectId !== null && isProjectMember(site.tables, row.id, projectId);
        return named ? [{ ...row, ...named, ...(row.kind === MEMBER_KIND && { member }) }] : [];
      }),
  };
}

/** A list holds at most one group of a kind, whatever its id. */
const isSame = (one: Grantee, other: Grantee) =>
  one.kind === other.kind && (one.id === other.id || groupOf(one.kind) !== undefined);
