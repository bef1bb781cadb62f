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

export interface ProjectRow {
  id: string;
  name: string;
  /** People whose email ends in it may join at once. */
  emailDomain: string | null;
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
}

export interface ProjectInvitationRow {
  id: string;
  projectId: string;
  personId: string;
  invitedByName: string;
}

export interface JoinRequestRow {
  id: string;
  projectId: string;
  personId: string;
}

export const projectIdsOf = (tables: SiteTables, personId: string): Set<string> =>
  new Set(tables.projectMembers.where({ personId }).map(({ projectId }) => projectId));

export const isProjectMember = (tables: SiteTables, personId: string, projectId: string): boolean =>
  tables.projectMembers.find({ personId, projectId }) !== undefined;
