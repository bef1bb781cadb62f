import type { WorkspaceRows } from '@velmora/sync/local-workspace-store/workspace-schema';
import type { LiveChannel } from './live-channel';
import type { Route } from './serve';
import type { Site } from './site';
import type { SyncStreams } from './sync-stream';
import type { Table } from './table';

/** What `features/<name>/feature.ts` exports by default. The site finds it by its file name. */
export interface Feature {
  routes?: Route[];
  streams?: SyncStreams;
  channels?: LiveChannel[];
  /** By the name with which `startPracticeSite` plants them. */
  seeds?: Record<string, Seed>;
  /** Each is built once per site, on first use, and is then `site.services.<name>`. */
  services?: { [Name in keyof SiteServices]?: (site: Site) => SiteServices[Name] };
  /** Runs once the seeds are planted: the place to listen to tables and to resume timers from kept rows. */
  start?(site: Site): void;
}

export const defineFeature = (feature: Feature): Feature => feature;

/** Example data. It is planted once, after the seeds that it needs. */
export interface Seed {
  needs?: string[];
  plant(site: Site): void | Promise<void>;
}

/*
 * A feature adds its names to the next two interfaces, so that no file has to list them all:
 *
 *   declare module '../../kit/feature' {
 *     interface SiteRows { notifications: NotificationRow }
 *   }
 */

/** The row of each table. A table exists as soon as it is named here. Rows hold only what JSON can. */
export interface SiteRows extends SyncedRows {}
/**
 * What a feature offers to its routes, to other features and to tests: functions, and state that is not kept when the
 * site closes.
 */
export interface SiteServices {}

export type SiteTables = { [Name in keyof SiteRows]: Table<SiteRows[Name]> };
export type SiteData = { [Name in keyof SiteRows]?: SiteRows[Name][] };

/** Every table of the local database is a table of the site too. A column that a row leaves out is null. */
export type SyncedTableName = keyof WorkspaceRows;
export type SyncedRow<Name extends SyncedTableName> = Partial<Omit<WorkspaceRows[Name], 'id'>> & {
  id: string;
};
type SyncedRows = { [Name in SyncedTableName]: SyncedRow<Name> };
