import { randomUUID } from 'node:crypto';
import type { SiteTables } from '../../kit/feature';
import { found } from '../../kit/refusal';
import type { Site } from '../../kit/site';
import type { EnvironmentSettingsRow, EnvironmentRow } from './rows';

export const CLOUD_PLACE = { kind: 'cloud', path: '/workspace' } as const;

/** A new Environment allows nothing without asking, unless `columns` say otherwise. */
export function addEnvironment(
  { tables, time }: Site,
  columns: Partial<EnvironmentRow>,
  settings: Omit<EnvironmentSettingsRow, 'id'>,
): EnvironmentRow {
  const environment = tables.work_folders.put({
    id: randomUUID(),
    allow_writes: 0,
    allow_commands: 0,
    allow_recordings: 0,
    ...columns,
    created_at: time(),
    updated_at: time(),
  });
  tables.environmentSettings.put({ id: environment.id, ...settings });
  return environment;
}

/** Ends the request with a 404 unless the Environment is the person's. */
export const ownEnvironment = (tables: SiteTables, personId: string, id: string) =>
  found(tables.work_folders.find({ id, user_id: personId }), '找不到這個環境。');
