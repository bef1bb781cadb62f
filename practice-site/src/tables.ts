import { createSyncedTables, type SyncedRows } from './synced-tables';
import { createTable, type Table } from './table';

/**
 * Everything that the practice site knows, in one set of tables: every route reads and writes them, and what
 * the live socket and the sync service tell comes from their changes. A new kind of row begins here.
 */
export interface SiteRows extends SyncedRows {
  people: PersonRow;
  projects: ProjectRow;
  projectMembers: ProjectMemberRow;
  projectInvitations: ProjectInvitationRow;
  joinRequests: JoinRequestRow;
  notifications: NotificationRow;
  contentReports: ContentReportRow;
}

export type SiteTables = { [Name in keyof SiteRows]: Table<SiteRows[Name]> };
export type SiteData = { [Name in keyof SiteRows]?: SiteRows[Name][] };

export interface PersonRow {
  id: string;
  name: string;
  email: string;
  /** A picture that the site keeps, by its name under `/media/`. */
  picture: string | null;
  isSuperAdmin: boolean;
  levelLabel: string;
  levelIsPaid: boolean;
  capabilities: string[];
  features: string[];
  currentProjectId: string | null;
  emailVerified: boolean;
  phone: string | null;
  phoneVerificationRequired: boolean;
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

export interface NotificationRow {
  id: string;
  personId: string;
  read: boolean;
  icon: string;
  title: string;
  body: string;
  createdAt: string | null;
  go: { app: string; view_id?: string; path?: string; url?: string } | null;
}

export interface ContentReportRow {
  id: string;
  personId: string;
  /** The address under which the content was reported. */
  content: string;
  reason: string;
  note: string | null;
}

export function createTables(data: SiteData): SiteTables {
  return {
    people: createTable(data.people),
    projects: createTable(data.projects),
    projectMembers: createTable(data.projectMembers),
    projectInvitations: createTable(data.projectInvitations),
    joinRequests: createTable(data.joinRequests),
    notifications: createTable(data.notifications),
    contentReports: createTable(data.contentReports),
    ...createSyncedTables(data),
  };
}
