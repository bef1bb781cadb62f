import * as v from 'valibot';
import { logError } from '../../http/log-error';
import { callAt, endpoint } from '../../http/endpoint';
import { changedFields } from '../../form/changed-fields';
import { errorMessage, failedWords, sortFieldMessages } from '../../http/failure-lines';
import type { HttpClient } from '../../http/http-client';
import { failureOf } from '../../http/request-failures';
import { isFilledText } from '../../text/is-filled-text';
import { textOrNull } from '../../text/text-or-null';
import { readRowValues } from '../../list-table/look-in-list-table';
import type { SetupTexts } from './environment-setup';

export const ENVIRONMENT_LIST_ADDRESS = '/settings/api/environments';

/** The key of the action 編輯 in a row of the list. */
export const ENVIRONMENT_EDIT_ACT = 'edit';

export const ENVIRONMENT_FORM_WORDS = {
  title: '編輯環境',
  name: '名稱',
  allowWrites: '寫入檔案不用先問',
  allowCommands: '執行指令不用先問',
  allowRecordings: '錄影不用先問',
  cancel: '取消',
  save: '儲存',
  saving: '儲存中…',
  notSaved: '沒有存起來，請再試一次。',
  noGitHubAccount: '未選',
} as const;

export interface EnvironmentEdit {
  name: string;
  allowWrites: boolean;
  allowCommands: boolean;
  /** Only a Local Environment has it. */
  allowRecordings?: boolean;
  /** Only a Cloud Environment has it. Null if no account is chosen. */
  gitHubAccountId?: string | null;
}

export interface EnvironmentForm {
  /** The values with which the form was opened. */
  opened: EnvironmentEdit;
  draft: EnvironmentEdit;
}

type RefusedField = 'name' | keyof SetupTexts;

export interface EnvironmentRefusal {
  ok: false;
  refusal: string | null;
  fields: Partial<Record<RefusedField, string>>;
}

export type EnvironmentRefusalLines = Readonly<Record<RefusedField, string | null>>;

export const NO_REFUSAL: EnvironmentRefusalLines = {
  name: null,
  setupScript: null,
  environmentVariables: null,
};

/** The form fields by their names in the request. An error for any other field is shown below 名稱. */
const FORM_FIELDS = new Map<string, RefusedField>([
  ['setup_script', 'setupScript'],
  ['environment_variables', 'environmentVariables'],
]);

/** The site sends the address for this request in the Environment's row, and `callAt` uses it instead of the path. */
export const saveEnvironmentEndpoint = endpoint({
  method: 'PATCH',
  path: `${ENVIRONMENT_LIST_ADDRESS}/:id`,
  body: v.object({
    name: v.string(),
    allow_writes: v.optional(v.boolean()),
    allow_commands: v.optional(v.boolean()),
    allow_recordings: v.optional(v.boolean()),
    github_credential_id: v.nullish(v.string()),
    setup_script: v.optional(v.string()),
    environment_variables: v.optional(v.string()),
  }),
  whenLost: 'again',
  answer: 'none',
});

/** Reads the `values` of the action 編輯. They hold no booleans, so a switch comes as 1 or 0. */
export function environmentEditOf(values: Record<string, unknown>): EnvironmentEdit {
  return {
    name: textOrNull(values.name) ?? '',
    allowWrites: values.allow_writes === 1,
    allowCommands: values.allow_commands === 1,
    ...('allow_recordings' in values && { allowRecordings: values.allow_recordings === 1 }),
    ...('github_credential_id' in values && { gitHubAccountId: textOrNull(values.github_credential_id) }),
  };
}

export function environmentSetupAddressOf(values: Record<string, unknown>): string | null {
  return isFilledText(values.setup_url) ? values.setup_url : null;
}

/** The request always has the name. If it was not changed here, it is sent as the list of Environments has it now. */
async function readName(http: HttpClient, address: string, opened: string): Promise<string> {
  const row = { key: ENVIRONMENT_EDIT_ACT, url: address };
  return textOrNull((await readRowValues(http, ENVIRONMENT_LIST_ADDRESS, row))?.name) ?? opened;
}

/**
 * Apart from the name, only sends what was changed in this form. Its values may be hours old, so sending all of them
 * could restore a permission that was removed in another window.
 */
export async function saveEnvironment(
  http: HttpClient,
  address: string,
  { opened, draft }: EnvironmentForm,
  setup: Partial<SetupTexts> = {},
): Promise<{ ok: true } | EnvironmentRefusal> {
  const edit = changedFields({ ...draft, name: draft.name.trim() }, opened);
  const body = {
    name: edit.name ?? (() => readName(http, address, opened.name)),
    allow_writes: edit.allowWrites,
    allow_commands: edit.allowCommands,
    allow_recordings: edit.allowRecordings,
    github_credential_id: edit.gitHubAccountId,
    setup_script: setup.setupScript,
    environment_variables: setup.environmentVariables,
  };
  try {
    await callAt(http, saveEnvironmentEndpoint, address, { body });
    return { ok: true };
  } catch (error) {
    const failure = failureOf(error);
    if (failure?.status !== 422) {
      logError('Error saving the environment:', error);
      return { ok: false, refusal: failedWords(error, '') || null, fields: {} };
    }
    const { fields } = sortFieldMessages(
      failure.body?.errors,
      (bodyField) => FORM_FIELDS.get(bodyField) ?? 'name',
    );
    return { ok: false, refusal: errorMessage(error, '') || null, fields };
  }
}

export function environmentRefusalLines({ refusal, fields }: EnvironmentRefusal): EnvironmentRefusalLines {
  return Object.keys(fields).length > 0
    ? { ...NO_REFUSAL, ...fields }
    : { ...NO_REFUSAL, name: refusal ?? ENVIRONMENT_FORM_WORDS.notSaved };
}
