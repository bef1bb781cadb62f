/*
 * Shows a project's roles to its members and lets owners create, change and delete them. Requests
 * for an existing role pass through ownRole, which checks the asker before it looks for the role,
 * and names and capabilities go through checkedEdits before they are stored. These helpers throw
 * their refusals, so the handlers continue only with valid data. Deleting a role also takes it out
 * of the grant lists and chat channels that name it, and deleteCost reports the extent of that
 * beforehand.
 */
import { ROLE_KIND } from '@velmora/core/permission/grantee-kinds';
import { roleEndpoints, type ProjectRole } from '@velmora/core/settings/project/roles/role-requests';
import type { SiteTables } from '../../kit/feature';
import { found, invalid, refusal } from '../../kit/refusal';
import { serve } from '../../kit/serve';
import { NOT_ALLOWED } from '../../shared/permission/rights';
import { holdsOwnerRole, type ProjectRoleRow } from '../../shared/projects';
import {
  describeStranded,
  deleteStrandedViewsInProject,
  strandedInProject,
  viewsSeenIn,
} from '../table-view/stranded-views';
import { CAPABILITIES, projectOf } from './capabilities';

export const roleRoutes = [
  serve(roleEndpoints.list, ({ person, params: { project } }, { tables }) => {
    projectOf(tables, person.id, project);
    return {
      data: tables.projectRoles.where({ projectId: project }).map(roleOf),
      capabilities: CAPABILITIES,
      can_manage: holdsOwnerRole(tables, person.id, project),
    };
  }),

  serve(roleEndpoints.create, ({ person, params: { project }, body }, { tables }) => {
    requireOwner(tables, person.id, project);
    const checked = checkedEdits(tables, project, body);
    // The spread stands after the default name, so a given name wins, and before projectId and
    // personIds, so those are fixed here and a new role starts with no members.
    return roleOf(tables.projectRoles.add({ name: '', ...checked, projectId: project, personIds: [] }));
  }),

  serve(roleEndpoints.change, ({ person, params: { project, id }, body }, { tables }) => {
    const role = ownRole(tables, person.id, project, id);
    // Passing the present role lets it keep its own name without being taken for a namesake.
    return roleOf(tables.projectRoles.patch(id, checkedEdits(tables, project, body, role))!);
  }),

  serve(roleEndpoints.deleteCost, ({ person, params: { project, id } }, site) => {
    const { tables } = site;
    const role = ownRole(tables, person.id, project, id);
    // Has to come before the role is emptied, since it records what was seen while the members
    // still held the role.
    const isSeen = viewsSeenIn(site, person.id, project);
    // Empties the role to see whose views would be lost, and then restores it.
    tables.projectRoles.patch(id, { personIds: [] });
    const stranded = describeStranded(isSeen, strandedInProject(site, project));
    // Restoring works only if patch left this object untouched, with its old personIds; the member
    // count below relies on that too. Nothing here awaits, so no other request is handled while
    // the role is empty.
    tables.projectRoles.put(role);
    return {
      members: role.personIds.length,
      shareables: listsNaming(tables, id).length,
      chat_channels: channelsNotifying(tables, id).length,
      stranded_views: stranded,
    };
  }),

  serve(roleEndpoints.remove, ({ person, params: { project, id }, body }, site) => {
    const { tables } = site;
    ownRole(tables, person.id, project, id);
    const isSeen = viewsSeenIn(site, person.id, project);
    // References to the role go before the role itself, so no grant list or channel is left naming
    // a role that is gone.
    for (const { id: list, grants } of listsNaming(tables, id))
      tables.grantLists.patch(list, { grants: grants.filter((grant) => grant.id !== id) });
    for (const { id: channel, roleIds } of channelsNotifying(tables, id))
      tables.chatChannels.patch(channel, { roleIds: roleIds.filter((roleId) => roleId !== id) });
    tables.projectRoles.remove(id);
    deleteStrandedViewsInProject(site, isSeen, project, body.delete_stranded_views === true);
  }),
];

/**
 * The owner role reports every capability, whatever its row holds; the seeded one stores none.
 */
const roleOf = ({
  id,
  name,
  isOwnerRole = false,
  capabilities = [],
  personIds,
}: ProjectRoleRow): ProjectRole => ({
  id,
  name,
  label: name,
  is_owner_role: isOwnerRole,
  capabilities: isOwnerRole ? CAPABILITIES.map(({ value }) => value) : capabilities,
  member_count: personIds.length,
});

/**
 * Looks through all grant lists, not only those of one project. The kind is compared as well,
 * because a grant of another kind could carry the same id.
 */
const listsNaming = ({ grantLists }: SiteTables, roleId: string) =>
  grantLists.all().filter(({ grants }) => grants.some(({ kind, id }) => kind === ROLE_KIND && id === roleId));

const channelsNotifying = ({ chatChannels }: SiteTables, roleId: string) =>
  chatChannels.all().filter(({ roleIds }) => roleIds.includes(roleId));

function requireOwner(tables: SiteTables, personId: string, projectId: string): void {
  projectOf(tables, personId, projectId);
  if (!holdsOwnerRole(tables, personId, projectId)) throw refusal(403, NOT_ALLOWED);
}

/** The role, for an owner of the project. The role 擁有者 itself is refused, since nobody can change it. */
function ownRole(tables: SiteTables, personId: string, projectId: string, id: string): ProjectRoleRow {
  requireOwner(tables, personId, projectId);
  const role = found(tables.projectRoles.find({ id, projectId }), '找不到這個角色。');
  if (role.isOwnerRole) throw refusal(403, '擁有者角色不能改也不能刪。');
  return role;
}

/**
 * Checks the edits and returns only the fields that were sent, so a patch leaves the others alone.
 * Without a role, as on creation, any role of the same name in the project is a clash.
 */
function checkedEdits(
  { projectRoles }: SiteTables,
  projectId: string,
  edits: { name?: string; capabilities?: string[] },
  role?: ProjectRoleRow,
): { name?: string; capabilities?: string[] } {
  const { capabilities } = edits;
  const name = edits.name?.trim();
  if (name === '') throw invalid({ name: ['請填角色名稱。'] });
  if (name && name.length > 50) throw invalid({ name: ['角色名稱最多 50 個字。'] });
  const namesake = name && projectRoles.find({ projectId, name });
  if (namesake && namesake.id !== role?.id) throw invalid({ name: ['已經有同名的角色。'] });
  // One unknown capability refuses the whole edit; it is not dropped silently.
  if (capabilities?.some((each) => !CAPABILITIES.some(({ value }) => value === each)))
    throw invalid({ capabilities: ['沒有這項權限。'] });
  // Filtering the fixed list, not the input, gives a steady order and removes duplicates:
  // ['members', 'members'] is stored as ['members']. An empty list is still truthy, so it gets
  // through and takes all capabilities away.
  const inOrder =
    capabilities && CAPABILITIES.map(({ value }) => value).filter((each) => capabilities.includes(each));
  return { ...(name && { name }), ...(inOrder && { capabilities: inOrder }) };
}
