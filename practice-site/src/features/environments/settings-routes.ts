/*
 * Serves the settings' list of Environments and the requests behind its buttons: save, read the
 * setup, and delete. The requests for one Environment first look it up by both its id and the
 * person, so another person's id ends in a 404 before anything is read or changed. Each list row
 * carries the addresses and starting values that its buttons use.
 */
import {
  CLOUD_PLACE_WORDS,
  GONE_COMPUTER_WORDS,
  wslPlaceWordsOf,
} from '@velmora/core/ai-agent/environments/environment-choices';
import {
  ENVIRONMENT_EDIT_ACT,
  ENVIRONMENT_LIST_ADDRESS as LIST,
  saveEnvironmentEndpoint,
} from '@velmora/core/ai-agent/environments/environment-edit';
import { environmentSetupEndpoint } from '@velmora/core/ai-agent/environments/environment-setup';
import type { SiteTables } from '../../kit/feature';
import { route, serve } from '../../kit/serve';
import type { Site } from '../../kit/site';
import { confirmedCall, DELETE_ACTION, type ListRowReply, serveList } from '../../shared/serve-list';
import { ownEnvironment } from './add-environment';
import { changeEnvironment } from './change-environment';
import type { EnvironmentRow } from './rows';

/** The settings' list of a person's Environments, and what its row buttons request. */
export const environmentSettingsRoutes = [
  serveList(LIST, {
    plan: {
      columns: [
        { key: 'name', label: '名稱', sortable: true },
        { key: 'place', label: '位置', sortable: true },
        { key: 'path', label: '資料夾' },
        { key: 'allowances', label: '不用先問' },
        { key: 'created_at', label: '建立時間', type: 'datetime', sortable: true },
      ],
      search: { placeholder: '搜尋環境' },
      empty_text: '還沒有環境。',
      row_actions: [
        { key: ENVIRONMENT_EDIT_ACT, label: '編輯', tone: 'plain', icon: 'pencil' },
        DELETE_ACTION,
      ],
      title_key: 'name',
      default_order: 'name',
    },
    rows: (person, site) =>
      site.tables.work_folders.where({ user_id: person.id }).map((row) => listRowOf(site, row)),
  }),

  serve(saveEnvironmentEndpoint, ({ person, params, body }, site) => {
    changeEnvironment(site, ownEnvironment(site.tables, person.id, params.id), body);
  }),

  serve(environmentSetupEndpoint, ({ person, params }, { tables }) => {
    const { id } = ownEnvironment(tables, person.id, params.id);
    const settings = tables.environmentSettings.get(id);
    return {
      data: {
        setup_script: settings?.setupScript,
        environment_variables: settings?.environmentVariables,
        setup_run: lastSetupRunOf(tables, id),
      },
    };
  }),

  route('DELETE', `${LIST}/:id`, ({ person, params }, { tables }) => {
    const { id } = ownEnvironment(tables, person.id, params.id);
    tables.work_folders.remove(id);
    tables.environmentSettings.remove(id);
    // The conversations outlive their Environment. Clearing the link keeps them from pointing at a
    // row that is gone.
    for (const conversation of tables.ai_conversations.where({ work_folder_id: id }))
      tables.ai_conversations.patch(conversation.id, { work_folder_id: null });
  }),
];

/**
 * Builds one row of the list. `url` is the address of both the edit and the delete call, so it has
 * to match the `:id` route above; the id is encoded because it becomes a path segment.
 */
function listRowOf({ tables, address }: Site, row: EnvironmentRow): ListRowReply {
  const url = `${address}${LIST}/${encodeURIComponent(row.id)}`;
  const isCloud = row.kind === 'cloud';
  // A refused allowance leaves a falsy value here, which the filter below drops. Writes 1,
  // commands 0 and recordings 1 give two labels joined by "、"; with none allowed, the empty text
  // becomes null.
  const allowances = [
    row.allow_writes && '寫入檔案',
    row.allow_commands && '執行指令',
    row.allow_recordings && '錄影',
  ];
  // The form's starting values depend on the kind. Recordings are left out for a Cloud
  // Environment, where `changeEnvironment` refuses them, and the setup texts are fetched from
  // `setup_url` instead of being sent with every row.
  const values = {
    name: row.name ?? '',
    allow_writes: row.allow_writes ?? 0,
    allow_commands: row.allow_commands ?? 0,
    ...(isCloud
      ? { github_credential_id: row.github_credential_id ?? null, setup_url: `${url}/setup` }
      : { allow_recordings: row.allow_recordings ?? 0 }),
  };
  const detail = isCloud
    ? '每段對話的沙盒，和裡面還沒 push 的檔案，都會一起刪除。'
    : '電腦上的資料夾和檔案不會刪除。';

  return {
    id: row.id,
    name: row.name,
    place: isCloud ? CLOUD_PLACE_WORDS : computerWordsOf(tables, row),
    path: isCloud ? null : row.path,
    allowances: allowances.filter(Boolean).join('、') || null,
    created_at: row.created_at,
    _calls: [
      { key: ENVIRONMENT_EDIT_ACT, url, values },
      confirmedCall(DELETE_ACTION, url, `要刪除環境「${row.name}」嗎？`, detail),
    ],
  };
}

/**
 * A computer that no longer has a row still gets words, so the list can show Environments whose
 * computer was removed.
 */
function computerWordsOf(
  tables: SiteTables,
  { computer_id: id, wsl_distribution: distribution }: EnvironmentRow,
): string {
  const computer = tables.computers.get(id ?? '')?.name ?? GONE_COMPUTER_WORDS;
  return distribution ? wslPlaceWordsOf(computer, distribution) : computer;
}

/**
 * Setup runs are stored per conversation, so the latest one is sought among all conversations of
 * the Environment. Those without a sandbox or a run are skipped, and the title is added to tell
 * where the run took place.
 */
function lastSetupRunOf(tables: SiteTables, environmentId: string) {
  const runs = tables.ai_conversations.where({ work_folder_id: environmentId }).flatMap(({ id, title }) => {
    const run = tables.conversationSandboxes.get(id)?.setup_run;
    return run ? [{ ...run, conversation: { title } }] : [];
  });
  // Sorts the start times as text and takes the last. A run without a start time counts as empty
  // and sorts first, so it is chosen only if no run has one. The sort changes only the new array
  // from `flatMap`.
  return (
    runs.sort((one, other) => (one.started_at ?? '').localeCompare(other.started_at ?? '')).at(-1) ?? null
  );
}
