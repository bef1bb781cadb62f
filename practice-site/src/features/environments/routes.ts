import { conversationSandboxEndpoint } from '@velmora/core/ai-agent/environments/conversation-sandbox-endpoint';
import { createEnvironmentEndpoint } from '@velmora/core/ai-agent/environments/create-environment-endpoint';
import {
  DEFAULT_ENVIRONMENT_NAME,
  defaultEnvironmentEndpoint,
} from '@velmora/core/ai-agent/environments/default-environment';
import {
  cloneStateOf,
  cloudStateOf,
  kindOf,
  type WorkFolder,
} from '@velmora/core/ai-agent/environments/work-folder';
import { workFolderAllowancesEndpoint } from '@velmora/core/ai-agent/environments/work-folder-requests';
import { found, invalid, refusal } from '../../kit/refusal';
import { serve, type RequestOf } from '../../kit/serve';
import type { Site } from '../../kit/site';
import { ownConversation } from '../ai-agent/conversations/records';
import type { EnvironmentSettingsRow, WorkFolderRow } from './rows';

const MOST_NAME_CHARACTERS = 100;

type CreateBody = RequestOf<typeof createEnvironmentEndpoint>['body'];

export const environmentRoutes = [
  serve(createEnvironmentEndpoint, ({ person, body }, site) => {
    const name = body.name.trim();
    if (name === '' || Array.from(name).length > MOST_NAME_CHARACTERS)
      return invalid({ name: [`名稱必須是 1 到 ${MOST_NAME_CHARACTERS} 個字。`] });
    if (body.kind === 'cloud' && !person.levelIsPaid) return refusal(403, '你的方案不能使用雲端環境。');
    const place = body.kind === 'local' ? freePlaceOf(site, person.id, body) : { kind: 'cloud' };
    const repository = checkedRepository(site, person.id, body);

    const clone = repository && { github_credential_id: body.github_credential_id, clone_state: 'cloning' };
    const setup = body.kind === 'cloud' && {
      setupScript: body.setup_script,
      environmentVariables: body.environment_variables,
    };
    const folder = addFolder(
      site,
      { user_id: person.id, name, ...place, ...clone },
      { repository, ...setup },
    );
    if (repository) site.services.environments.gitHubStart?.clone(folder, repository);
    return { data: workFolderRecord(folder) };
  }),

  serve(defaultEnvironmentEndpoint, ({ person, body }, site) => {
    const place = placeOf(site, person.id, body);
    const folder =
      site.tables.work_folders.find(place) ??
      addFolder(site, { user_id: person.id, name: DEFAULT_ENVIRONMENT_NAME, ...place }, { isDefault: true });
    return { data: workFolderRecord(folder) };
  }),

  serve(workFolderAllowancesEndpoint, ({ person, params, body }, { tables, time }) => {
    const { id, kind } = found(
      tables.work_folders.find({ id: params.id, user_id: person.id }),
      '找不到這個環境。',
    );
    if (kind === 'cloud' && body.allow_recordings)
      return invalid({ allow_recordings: ['雲端環境不能錄影。'] });
    const flags = Object.fromEntries(Object.entries(body).map(([name, isOn]) => [name, Number(isOn)]));
    return { data: workFolderRecord(tables.work_folders.patch(id, { ...flags, updated_at: time() })!) };
  }),

  serve(conversationSandboxEndpoint, ({ person, params }, { tables, time }) => {
    const { id } = ownConversation(tables, person.id, params.conversationId);
    return { data: { setup_run: null, ...tables.conversationSandboxes.get(id), read_at: time() } };
  }),
];

function addFolder(
  { tables, time }: Site,
  columns: Omit<WorkFolderRow, 'id'>,
  settings: Omit<EnvironmentSettingsRow, 'id'>,
): WorkFolderRow {
  const nothingAllowed = { allow_writes: 0, allow_commands: 0, allow_recordings: 0 };
  const folder = tables.work_folders.add({
    ...nothingAllowed,
    ...columns,
    created_at: time(),
    updated_at: time(),
  });
  tables.environmentSettings.put({ id: folder.id, ...settings });
  return folder;
}

type LocalPlace = { computer_key: string; path: string; wsl_distribution?: string };

function placeOf(
  { tables }: Site,
  personId: string,
  { computer_key: key, path, wsl_distribution }: LocalPlace,
) {
  const computer = tables.computerReports.find({ personId, key });
  if (!computer) throw invalid({ computer_key: ['網站還不認得這台電腦，請稍後再試。'] });
  if (path.trim() === '') throw invalid({ path: ['請選擇資料夾。'] });
  return { kind: 'local', computer_id: computer.id, path, wsl_distribution: wsl_distribution ?? null };
}

function freePlaceOf(site: Site, personId: string, given: LocalPlace) {
  const place = placeOf(site, personId, given);
  const taken = site.tables.work_folders.find(place);
  if (taken) throw invalid({ path: [`這個資料夾已經是環境「${taken.name}」。`] });
  return place;
}

function checkedRepository({ services }: Site, personId: string, body: CreateBody): string | undefined {
  const { github_repository: repository, github_credential_id: credentialId = '' } = body;
  if (!repository) return undefined;
  if (body.kind === 'local' && !body.made_folder)
    throw invalid({ github_repository: ['選了資料夾時不能從 GitHub 開始。'] });
  if (!services.environments.gitHubStart?.allows(personId, credentialId, repository))
    throw invalid({ github_repository: ['這個帳號讀不到這個儲存庫。'] });
  return repository;
}

const workFolderRecord = (row: WorkFolderRow): WorkFolder => ({
  id: row.id,
  kind: kindOf(row.kind),
  computer_id: row.computer_id ?? null,
  path: row.path ?? '',
  name: row.name ?? '',
  allow_writes: Boolean(row.allow_writes),
  allow_commands: Boolean(row.allow_commands),
  allow_recordings: Boolean(row.allow_recordings),
  cloud_state: cloudStateOf(row.cloud_state),
  github_credential_id: row.github_credential_id ?? null,
  clone_state: cloneStateOf(row.clone_state),
  clone_reason: row.clone_reason ?? null,
  wsl_distribution: row.wsl_distribution ?? null,
});
