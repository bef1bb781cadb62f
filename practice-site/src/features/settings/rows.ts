/*
 * Stores one settings row for each person, keyed by the person's id. A row exists only after the
 * first change; until then, readers get the defaults.
 */
import type { BranchChoice } from '@velmora/core/settings/coding-settings';
import type { SiteTables } from '../../kit/feature';

declare module '../../kit/feature' {
  interface SiteRows {
    personalSettings: PersonalSettingsRow;
  }
}

export interface PersonalSettingsRow {
  /** The person's id. */
  id: string;
  personalCode: string | null;
  branchChoice: BranchChoice;
  usesMemory: boolean;
}

export const settingsOf = (tables: SiteTables, personId: string): PersonalSettingsRow =>
  tables.personalSettings.get(personId) ?? {
    id: personId,
    personalCode: null,
    branchChoice: 'same',
    usesMemory: true,
  };

/**
 * `put` receives a complete row, so the current values or defaults are spread first and the change
 * overrides them.
 */
export const changeSettings = (tables: SiteTables, personId: string, change: Partial<PersonalSettingsRow>) =>
  tables.personalSettings.put({ ...settingsOf(tables, personId), ...change });
