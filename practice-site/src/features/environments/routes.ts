/*
 * Serves the requests that create an Environment, find or make the default one of a folder, change
 * its allowances or GitHub account, and read a conversation's sandbox. Creation settles the place,
 * name, repository and setup texts first, and any of these may refuse. Only then are the rows
 * written and the clone started. Environment rows are answered through one converter, so the
 * routes agree on how absent columns and 0 or 1 are shown.
 */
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
  type Environment,
} from '@velmora/core/ai-agent/environments/environment';
import { environmentAllowancesEndpoint } from '@velmora/core/ai-agent/environments/allowance-requests';
import { environmentGitHubAccountEndpoint } from '@velmora/core/coding/sandbox-endpoints';
import * as v from 'valibot';
import { invalid, refusal } from '../../kit/refusal';
import { serve, type RequestOf } from '../../kit/serve';
import type { Site } from '../../kit/site';
import { ownConversation } from '../ai-agent/conversations/records';
import { addEnvironment, CLOUD_PLACE, ownEnvironment } from './add-environment';
import { changeEnvironment, checkedName, checkSetup } from './change-environment';
import type { EnvironmentRow } from './rows';

/** The allowances and the GitHub account are saved at one address. */
const environmentEndpoint = {
  ...environmentAllowancesEndpoint,
  body: v.partial(
    v.object({
      ...environmentAllowancesEndpoint.body.entries,
      ...environmentGitHubAccountEndpoint.body.entries,
    }),
  ),
  answer: environmentGitHubAccountEndpoint.answer,
};

type CreateBody = RequestOf<typeof createEnvironmentEndpoint>['body'];

export const environmentRoutes = [
  serve(createEnvironmentEndpoint, ({ person, body }, site) => {
    // A body without `path` asks for a Cloud Environment. The plan is checked here, before
    // anything is written.
    if (!('path' in body) && !person.levelIsPaid) return refusal(403, '你的方案不能使用雲端環境。');
    const { id } = makeEnvironment(site, person.id, body);
    // Reads the row again, so that the answer shows what the table holds after the clone was
    // started.
    return { data: environmentRecord(ownEnvironment(site.tables, person.id, id)) };
  }),

  serve(defaultEnvironmentEndpoint, ({ person, body }, site) => {
    const place = placeOf(site, person.id, body);
    // The place itself is the search key, so asking twice for one folder gives the same
    // Environment and not a second one.
    const environment =
      site.tables.work_folders.find(place) ??
      addEnvironment(
        site,
        { user_id: person.id, name: DEFAULT_ENVIRONMENT_NAME, ...place },
        { isDefault: true },
      );
    return { data: environmentRecord(environment) };
  }),

  serve(environmentEndpoint, ({ person, params, body }, site) => ({
    data: environmentRecord(changeEnvironment(site, ownEnvironment(site.tables, person.id, params.id), body)),
  })),

  serve(conversationSandboxEndpoint, ({ person, params }, { tables, time }) => {
    const { id } = ownConversation(tables, person.id, params.conversationId);
    // The order of the spread matters: `setup_run` is null only until a stored row supplies it,
    // and `read_at` comes last so that it is the time of this request. With no stored row, the
    // spread adds nothing.
    return { data: { setup_run: null, ...tables.conversationSandboxes.get(id), read_at: time() } };
  }),
];

/**
 * The checks throw, so they must all stay above `addEnvironment`; a refused request then leaves no
 * row behind.
 */
function makeEnvironment(site: Site, personId: string, body: CreateBody): EnvironmentRow {
  const place = 'path' in body ? freePlaceOf(site, personId, body) : CLOUD_PLACE;
  const name = checkedName(site, personId, body.name);
  const repository = checkedRepository(site, personId, body);
  if (!('path' in body)) checkSetup(body);

  // Without a repository this is undefined, and for a local folder `setup` is false. Spreading
  // either one adds no columns.
  const clone = repository && { github_credential_id: body.github_credential_id, clone_state: 'cloning' };
  const setup = !('path' in body) && {
    setupScript: body.setup_script,
    environmentVariables: body.environment_variables,
  };
  const environment = addEnvironment(
    site,
    { user_id: personId, name, ...place, ...clone },
    { repository, ...setup },
  );
  // Must follow the insert, because the clone looks up the Environment by its id and later patches
  // its `clone_state`.
  if (repository) site.services.environments.gitHubStart?.clone(environment, repository);
  return environment;
}

type LocalPlace = { computer_key: string; path: string; wsl_distribution?: string };

/**
 * Turns the computer's key into the id of the person's own computer. The result serves both as
 * columns to store and as a search key, so a missing distribution becomes null in both uses. The
 * path is trimmed only for the test and is kept as given.
 */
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

/**
 * A folder is taken only if kind, computer, path and distribution all match. The same path on
 * another computer, or in another distribution, is still free.
 */
function freePlaceOf(site: Site, personId: string, given: LocalPlace) {
  const place = placeOf(site, personId, given);
  const taken = site.tables.work_folders.find(place);
  if (taken) throw invalid({ path: [`這個資料夾已經是環境「${taken.name}」。`] });
  return place;
}

/**
 * Returns undefined if no repository was asked for. A local folder must come with `made_folder`; a
 * Cloud Environment skips that test. While `gitHubStart` is null, the optional call yields
 * undefined, so any repository is refused.
 */
function checkedRepository({ services }: Site, personId: string, body: CreateBody): string | undefined {
  const { github_repository: repository, github_credential_id: credentialId = '' } = body;
  if (!repository) return undefined;
  if ('path' in body && !body.made_folder)
    throw invalid({ github_repository: ['選了資料夾時不能從 GitHub 開始。'] });
  if (!services.environments.gitHubStart?.allows(personId, credentialId, repository))
    throw invalid({ github_repository: ['這個帳號讀不到這個儲存庫。'] });
  return repository;
}

/**
 * An allowance of 1 becomes true; 0 or an absent column becomes false.
 */
const environmentRecord = (row: EnvironmentRow): Environment => ({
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
