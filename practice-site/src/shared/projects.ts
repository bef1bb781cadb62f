import type { SiteTables } from '../kit/feature';

declare module '../kit/feature' {
  interface SiteRows {
    projects: ProjectRow;
    projectMembers: ProjectMemberRow;
    projectRoles: ProjectRoleRow;
    projectInvitations: ProjectInvitationRow;
    joinRequests: JoinRequestRow;
  }
}

export type ProjectCapability = 'members' | 'profile' | 'ai_agent' | 'automation';

export interface ProjectRow {
  id: string;
  name: string;
  /** People whose email ends in it may join at once. */
  emailDomain: string | null;
  /** Part of the names of its workflow tools. */
  code?: string;
  /** What every agent of the project is told first. */
  instructions?: string;
  usesInstructions?: boolean;
  /** Set after the project was deleted. Nobody can open it then. */
  deletedAt?: string;
}

export interface ProjectMemberRow {
  id: string;
  projectId: string;
  personId: string;
}

export interface ProjectRoleRow {
  id: string;
  projectId: string;
  name: string;
  personIds: string[];
  capabilities?: string[];
  /** The built-in role, whose holders may do everything. */
  isOwnerRole?: boolean;
}

/** An invitation finds its person by their email, since they may have no account yet. */
export interface ProjectInvitationRow {
  id: string;
  projectId: string;
  email: string;
  invitedByName: string;
  createdAt: string;
}

export interface JoinRequestRow {
  id: string;
  projectId: string;
  personId: string;
  createdAt: string;
}

/** Whether the project was deleted, so that nobody can open what is in it. */
export const isProjectDeleted = ({ projects }: SiteTables, projectId: string | null | undefined): boolean =>
  projects.get(projectId ?? '')?.deletedAt !== undefined;

export const projectIdsOf = (tables: SiteTables, personId: string): Set<string> =>
  new Set(tables.projectMembers.where({ personId }).map(({ projectId }) => projectId));

export const isProjectMember = (tables: SiteTables, personId: string, projectId: string): boolean =>
  tables.projectMembers.find({ personId, projectId }) !== undefined;

export const holdsOwnerRole = ({ projectRoles }: SiteTables, personId: string, projectId: string): boolean =>
  !!projectRoles.find({ projectId, isOwnerRole: true })?.personIds.includes(personId);

export const holdsCapability = (
  tables: SiteTables,
  personId: string,
  projectId: string,
  capability: ProjectCapability,
): boolean =>
  isProjectMember(tables, personId, projectId) &&
  tables.projectRoles
    .where({ projectId })
    .some(
      ({ personIds, isOwnerRole, capabilities }) =>
        personIds.includes(personId) && (isOwnerRole || capabilities?.includes(capability)),
    );
