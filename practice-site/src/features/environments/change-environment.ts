/*
 * Applies a partial edit to an Environment, whose data is split between its `work_folders` row and
 * its `environmentSettings` row. Every check runs before the first write, so a refusal, which is
 * thrown, leaves both rows as they were. The name check and the setup check are exported because
 * creating an Environment applies the same rules.
 */
import {
  ENVIRONMENT_NAME_MAX_LENGTH,
  mayCreateEnvironment,
} from '@velmora/core/ai-agent/environments/create/environment-create-form';
import type { saveEnvironmentEndpoint } from '@velmora/core/ai-agent/environments/environment-edit';
import { invalid } from '../../kit/refusal';
import type { RequestOf } from '../../kit/serve';
import type { Site } from '../../kit/site';
import type { EnvironmentRow } from './rows';

const MOST_SETUP_CHARACTERS = 20_000;
const ALLOWANCES = ['allow_writes', 'allow_commands', 'allow_recordings'] as const;

type Fields = Partial<RequestOf<typeof saveEnvironmentEndpoint>['body']>;

/** Saves the fields that are given, or none of them if one is refused. */
export function changeEnvironment(site: Site, environment: EnvironmentRow, fields: Fields): EnvironmentRow {
  const { tables } = site;
  const { name, github_credential_id: accountId, setup_script, environment_variables } = fields;
  const personId = environment.user_id ?? '';
  const columns: Partial<EnvironmentRow> = { updated_at: site.time() };

  // An unchanged name skips the check, since the lookup for duplicates would find this very row.
  if (name !== undefined && name !== environment.name) columns.name = checkedName(site, personId, name);
  if (environment.kind === 'cloud' && fields.allow_recordings)
    throw invalid({ allow_recordings: ['雲端環境不能錄影。'] });
  // Stores true as 1 and false as 0. An allowance that was not sent stays out of `columns`, so its
  // stored value remains.
  for (const key of ALLOWANCES) if (fields[key] !== undefined) columns[key] = Number(fields[key]);
  // A null skips this lookup but is still stored below, which takes the account away. Only
  // undefined leaves the stored account alone.
  if (accountId && !site.services.gitHub.accountOf(personId, accountId))
    throw invalid({ github_credential_id: ['找不到這個 GitHub 帳號。'] });
  if (accountId !== undefined) columns.github_credential_id = accountId;
  checkSetup(fields);

  const settings = tables.environmentSettings.get(environment.id);
  // Spreading the old settings keeps `isDefault` and `repository`, which this edit never sets.
  // With `??`, an empty text replaces the stored one, while an absent text keeps it.
  tables.environmentSettings.put({
    ...settings,
    id: environment.id,
    setupScript: setup_script ?? settings?.setupScript,
    environmentVariables: environment_variables ?? settings?.environmentVariables,
  });
  return tables.work_folders.patch(environment.id, columns)!;
}

export function checkedName({ tables }: Site, personId: string, given: string): string {
  const name = given.trim();
  if (!mayCreateEnvironment(name))
    throw invalid({ name: [`名稱必須是 1 到 ${ENVIRONMENT_NAME_MAX_LENGTH} 個字。`] });
  if (tables.work_folders.find({ user_id: personId, name })) throw invalid({ name: ['已經有同名的環境。'] });
  return name;
}

export function checkSetup(texts: Pick<Fields, 'setup_script' | 'environment_variables'>): void {
  for (const field of ['setup_script', 'environment_variables'] as const) {
    if ((texts[field]?.length ?? 0) > MOST_SETUP_CHARACTERS)
      throw invalid({ [field]: [`最多 ${MOST_SETUP_CHARACTERS} 個字。`] });
  }
  const wrong = (texts.environment_variables ?? '')
    .split('\n')
    .findIndex((line) => !/^([A-Za-z_]\w*=|\s*$)/.test(line));
  if (wrong >= 0) throw invalid({ environment_variables: [`第 ${wrong + 1} 行不是 NAME=value 的寫法。`] });
}
