import { AGENT_KIND, MEMBER_KIND, ROLE_KIND, WORKFLOW_KIND } from '@velmora/core/permission/grantee-kinds';
import type { Grantee, GranteeCandidate, GranteeKind } from '@velmora/core/permission/permission-answer';
import type { Site } from '../../kit/site';
import { isProjectMember } from '../projects';
import type { Executor, ExecutorKind } from './executors';

/** The owner and the place of a thing. Without a project, it is in 私人. */
export interface Belonging {
  ownerId: string;
  projectId: string | null;
}

/** Whether both things are in the same project, or are private things of the same owner. */
export const isInSamePlace = (one: Belonging, other: Belonging) =>
  one.projectId === other.projectId && (one.projectId !== null || one.ownerId === other.ownerId);

/** A person, an AI Agent or a workflow that wants to read or change a thing. */
export type Asker = { kind: typeof MEMBER_KIND | ExecutorKind; id: string };

/** The kinds of single grantees. A group such as 所有專案成員 counts as the kind of its members. */
export type GranteeFamily = Asker['kind'] | typeof ROLE_KIND;

export const ALL_MEMBERS_KIND = 'project_members';

interface Group extends GranteeKind {
  under: Asker['kind'];
}

const GROUPS: Group[] = [
  { value: ALL_MEMBERS_KIND, label: '所有專案成員', under: MEMBER_KIND },
  { value: 'project_agents', label: '所有專案 AI Agent', under: AGENT_KIND },
  { value: 'private_agents', label: '所有私人 AI Agent', under: AGENT_KIND, follows_owner: true },
  { value: 'project_workflows', label: '所有專案工作流', under: WORKFLOW_KIND },
  { value: 'private_workflows', label: '所有私人工作流', under: WORKFLOW_KIND, follows_owner: true },
];

export const GRANTEE_KINDS: GranteeKind[] = [
  { value: MEMBER_KIND, label: '專案成員' },
  { value: ROLE_KIND, label: '專案角色' },
  { value: AGENT_KIND, label: 'AI Agent' },
  { value: WORKFLOW_KIND, label: '工作流' },
  ...GROUPS,
];

export const groupOf = (kind: string) => GROUPS.find(({ value }) => value === kind);

/** Every grantee that a place offers, groups first. */
export function candidatesIn(site: Site, belonging: Belonging): GranteeCandidate[] {
  const { tables, services } = site;
  const { projectId } = belonging;
  const members = projectId === null ? [] : tables.projectMembers.where({ projectId });
  // The role 擁有者 is not offered. Its holders can be picked one by one.
  const roles =
    projectId === null
      ? []
      : tables.projectRoles.where({ projectId }).filter(({ isOwnerRole }) => !isOwnerRole);

  return [
    ...GROUPS.filter((group) => projectId !== null || group.follows_owner).map((group) => ({
      kind: group.value,
      id: groupIdOf(site, group, projectId),
      name: group.label,
    })),
    ...members.map(({ personId }) => {
      const { id, name, email } = tables.people.get(personId)!;
      return { kind: MEMBER_KIND, id, name, email };
    }),
    ...roles.map(({ id, name }) => ({ kind: ROLE_KIND, id, name })),
    ...([AGENT_KIND, WORKFLOW_KIND] as const).flatMap((kind) =>
      services.executors
        .all(kind)
        .filter((executor) => isOfProject(executor, belonging) || isOwnersPrivate(executor, belonging))
        .map(({ id, name }) => ({ kind, id, name })),
    ),
  ];
}

/** Returns the current id and name of a grantee, or undefined if it no longer exists. */
export function describeGrantee(site: Site, { kind, id }: Grantee, projectId: string | null) {
  const group = groupOf(kind);
  if (group) return { id: groupIdOf(site, group, projectId), name: group.label };
  const row =
    kind === MEMBER_KIND
      ? site.tables.people.get(id)
      : kind === ROLE_KIND
        ? site.tables.projectRoles.get(id)
        : site.services.executors.find(kind, id);
  return row && { id, name: row.name };
}

/** Whether an entry of a thing's Grant List includes the asker. */
export function reaches(site: Site, row: Grantee, asker: Asker, belonging: Belonging): boolean {
  const { tables, services } = site;
  const isMember = (projectId: string | null) =>
    projectId !== null && isProjectMember(tables, asker.id, projectId);

  if (row.kind === ROLE_KIND) {
    const role = tables.projectRoles.get(row.id);
    return asker.kind === MEMBER_KIND && !!role?.personIds.includes(asker.id) && isMember(role.projectId);
  }
  const group = groupOf(row.kind);
  if (!group) return row.kind === asker.kind && row.id === asker.id;
  if (group.under !== asker.kind) return false;
  if (asker.kind === MEMBER_KIND) return isMember(belonging.projectId);
  const executor = services.executors.find(asker.kind, asker.id);
  return !!executor && (group.follows_owner ? isOwnersPrivate : isOfProject)(executor, belonging);
}

const isOfProject = (executor: Executor, { projectId }: Belonging) =>
  projectId !== null && executor.projectId === projectId;

const isOwnersPrivate = (executor: Executor, { ownerId }: Belonging) =>
  executor.projectId === null && executor.ownerId === ownerId;

/**
 * The site identifies a group by its kind and the thing's place, and sends an id only because clients expect one. For
 * 所有專案成員, this is deliberately the id of one of the members, so that a client's mistake becomes visible if it compares
 * grantees only by their ids.
 */
function groupIdOf({ tables }: Site, group: Group, projectId: string | null): string {
  if (group.follows_owner || projectId === null) return 'private';
  return (
    (group.under === MEMBER_KIND && tables.projectMembers.where({ projectId })[1]?.personId) || projectId
  );
}
