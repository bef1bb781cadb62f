/*
 * Serves the member list and the requests that change a member's roles or take a member out of the
 * project. memberOf works out what the reader may do to a member, and the same flags are both
 * shown in the list and enforced by the handlers. Changing roles and removing a member both call
 * viewsSeenIn before any write and deleteStrandedViewsInProject after the last one, so that the
 * views seen before can be compared with the state that the change leaves.
 */
import { memberEndpoints, type ProjectMember } from '@velmora/core/settings/project/members/member-requests';
import type { SiteTables } from '../../kit/feature';
import { found, invalid, refusal } from '../../kit/refusal';
import { serve } from '../../kit/serve';
import type { Site } from '../../kit/site';
import { NOT_ALLOWED } from '../../shared/permission/rights';
import { holdsCapability, holdsOwnerRole, isProjectMember, projectIdsOf } from '../../shared/projects';
import { deleteStrandedViewsInProject, viewsSeenIn } from '../table-view/stranded-views';
import { projectOf, requireCapability } from './capabilities';

export const memberRoutes = [
  serve(memberEndpoints.list, ({ person, params: { project } }, { tables }) => {
    projectOf(tables, person.id, project);
    return {
      data: tables.projectMembers
        .where({ projectId: project })
        .map(({ personId }) => memberOf(tables, person.id, project, personId))
        .sort((one, other) => one.name.localeCompare(other.name, 'zh-TW')),
      can_manage: holdsCapability(tables, person.id, project, 'members'),
      assignable_roles: assignableRoles(tables, person.id, project).map(({ id, name }) => ({ id, name })),
    };
  }),

  serve(memberEndpoints.ownedWork, ({ person, params: { project, id } }, { tables, services }) => {
    // Uses the same check as the removal itself, so the count is given only for a member whom this
    // person may remove.
    requireRemovable(tables, person.id, project, id);
    return { owned_work: services.projectThings.countOwned(project, id) };
  }),

  serve(memberEndpoints.setRoles, ({ person, params: { project, id }, body }, site) => {
    const { tables } = site;
    requireCapability(tables, person.id, project, 'members');
    // The 'members' capability alone is not enough: for an owner, can_change_roles is true only
    // when the reader is an owner too.
    const { can_change_roles: mayChange, roles } = memberIn(tables, person.id, project, id);
    if (!mayChange) return refusal(403, NOT_ALLOWED);
    const held = roles.map((role) => role.id);
    const asked = body.role_ids;

    const isSeen = viewsSeenIn(site, person.id, project);
    const assignable = assignableRoles(tables, person.id, project);
    // Only differences count. A member who holds A and B and is asked to hold B and C loses A,
    // gains C, and B is skipped even if the reader could not assign it. The loop walks the
    // project's own roles, so ids in role_ids that belong elsewhere have no effect.
    for (const role of tables.projectRoles.where({ projectId: project })) {
      const isAsked = asked.includes(role.id);
      if (isAsked === held.includes(role.id)) continue;
      // The includes call compares objects, not ids, so it depends on both where calls handing out
      // the same row objects.
      if (!assignable.includes(role)) return refusal(403, NOT_ALLOWED);
      // Taking the member out first serves both cases: adding cannot list the id twice, and an
      // empty rest shows that the last owner would be lost. With personIds ['lin'] and lin no
      // longer asked for, others is [] and the change is refused.
      const others = role.personIds.filter((other) => other !== id);
      if (role.isOwnerRole && !isAsked && others.length === 0)
        return invalid({ role_ids: ['專案至少要有一位擁有者。'] });
      tables.projectRoles.patch(role.id, { personIds: isAsked ? [...others, id] : others });
    }
    deleteStrandedViewsInProject(site, isSeen, project, body.delete_stranded_views === true);
    return memberOf(tables, person.id, project, id);
  }),

  serve(memberEndpoints.remove, ({ person, params: { project, id }, body }, site) => {
    const { tables, services } = site;
    requireRemovable(tables, person.id, project, id);
    const owned_work = services.projectThings.countOwned(project, id);
    const { receiver_id: receiver } = body;
    const isSeen = viewsSeenIn(site, person.id, project);
    // Refused before anything is written, and the answer carries the owned work so that the caller
    // can ask for a receiver and send the request again.
    if (receiver === undefined && owned_work.length > 0)
      return refusal(409, '這位成員還擁有專案裡的物件，請先轉讓。', { owned_work });
    if (receiver !== undefined) {
      // A receiver that is sent must be valid even when the member owns nothing.
      if (receiver === id || !isProjectMember(tables, receiver, project))
        return invalid({ receiver_id: ['請選擇專案裡的另一位成員。'] });
      // The work changes hands before leave, while the member still has their membership and
      // roles.
      services.projectThings.handOver(project, id, receiver);
    }
    leave(site, project, id, receiver);
    deleteStrandedViewsInProject(site, isSeen, project, body.delete_stranded_views === true);
    return { left_self: id === person.id };
  }),
];

/**
 * The order matters. The roles are emptied of the person before an owner is looked up, so the one
 * who leaves cannot be picked as the fallback. The membership is gone before projectIdsOf is read
 * for a new current project.
 */
function leave({ tables, services }: Site, projectId: string, personId: string, receiverId?: string): void {
  tables.projectMembers.removeWhere({ projectId, personId });
  for (const { id, personIds } of tables.projectRoles.where({ projectId }))
    tables.projectRoles.patch(id, { personIds: personIds.filter((other) => other !== personId) });
  const [owner] = tables.projectRoles.find({ projectId, isOwnerRole: true })?.personIds ?? [];
  // The named receiver comes first, then the first remaining owner, and empty text when there is
  // neither.
  services.projectThings.afterLeaving(projectId, personId, receiverId ?? owner ?? '');

  // Someone who was working in another project stays there. Otherwise the first remaining project
  // becomes current, or null when none is left.
  if (tables.people.get(personId)?.currentProjectId === projectId)
    tables.people.patch(personId, { currentProjectId: [...projectIdsOf(tables, personId)][0] ?? null });
}

/** The roles that the person may give to others. Only an owner may make somebody an owner. */
const assignableRoles = (tables: SiteTables, personId: string, projectId: string) =>
  holdsCapability(tables, personId, projectId, 'members')
    ? tables.projectRoles
        .where({ projectId })
        .filter(({ isOwnerRole }) => !isOwnerRole || holdsOwnerRole(tables, personId, projectId))
    : [];

/**
 * readerId is the person who asks and personId the one described; the flags depend on both. In the
 * seeded project 週末市集, chen holds 'members' without being an owner, so can_remove is false for
 * lin, who is an owner, and true for wu. Leaving by oneself needs no capability, but the last
 * owner cannot go.
 */
function memberOf(tables: SiteTables, readerId: string, projectId: string, personId: string): ProjectMember {
  const { name, email } = tables.people.get(personId)!;
  const roles = tables.projectRoles
    .where({ projectId })
    .filter(({ personIds }) => personIds.includes(personId));
  const isOwner = holdsOwnerRole(tables, personId, projectId);
  const mayManage =
    holdsCapability(tables, readerId, projectId, 'members') &&
    (!isOwner || holdsOwnerRole(tables, readerId, projectId));
  const isSelf = personId === readerId;
  return {
    id: personId,
    name,
    email,
    roles: roles.map((role) => ({ id: role.id, name: role.name })),
    is_self: isSelf,
    can_change_roles: mayManage,
    can_remove: (isSelf || mayManage) && !isLastOwner(tables, projectId, personId),
  };
}

/**
 * With owners ['lin'] this is true for lin and false for wu; with ['lin', 'chen'] it is false for
 * both. A project without an owner role gives false.
 */
export const isLastOwner = (tables: SiteTables, projectId: string, personId: string): boolean =>
  tables.projectRoles
    .find({ projectId, isOwnerRole: true })
    ?.personIds.every((owner) => owner === personId) ?? false;

/**
 * The reader's access to the project is checked before the member is looked up, so an outsider
 * does not learn who belongs to it.
 */
function memberIn(tables: SiteTables, readerId: string, projectId: string, personId: string): ProjectMember {
  projectOf(tables, readerId, projectId);
  found(isProjectMember(tables, personId, projectId), '找不到這位成員。');
  return memberOf(tables, readerId, projectId, personId);
}

/**
 * Throws instead of returning the refusal, so callers can go on without testing a result.
 */
function requireRemovable(tables: SiteTables, readerId: string, projectId: string, personId: string): void {
  if (!memberIn(tables, readerId, projectId, personId).can_remove) throw refusal(403, NOT_ALLOWED);
}
