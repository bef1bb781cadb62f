/*
 * Changes what an Environment permits with a PATCH to its row and hands back the state that the
 * site answers with. The function takes camelCase allowances, sends them under the row's own field
 * names, and wraps the call so that the caller gets a RequestOutcome.
 */
import * as v from 'valibot';
import { call, endpoint, idAsText } from '../../http/endpoint';
import type { HttpClient } from '../../http/http-client';
import { outcomeOf, type RequestOutcome } from '../../http/request-outcome';
import type { Environment } from './environment';
import type { FolderAllowances } from './environment-view';

export const WORK_FOLDERS_PATH = '/ai-agent/api/work-folders';

export type SavedAllowances = Pick<
  Environment,
  'id' | 'allow_writes' | 'allow_commands' | 'allow_recordings'
>;

/**
 * Each body field is optional, so one switch can be changed alone. In the answer, a missing or
 * null allow_recordings is read as false, while the other two must be booleans or parsing fails.
 */
export const environmentAllowancesEndpoint = endpoint({
  method: 'PATCH',
  path: `${WORK_FOLDERS_PATH}/:id`,
  body: v.object({
    allow_writes: v.optional(v.boolean()),
    allow_commands: v.optional(v.boolean()),
    allow_recordings: v.optional(v.boolean()),
  }),
  whenLost: 'again',
  answer: v.object({
    data: v.object({
      id: idAsText,
      allow_writes: v.boolean(),
      allow_commands: v.boolean(),
      allow_recordings: v.nullish(v.boolean(), false),
    }),
  }),
});

/** Sends only the allowances that are given. */
export function saveEnvironmentAllowances(
  http: HttpClient,
  environmentId: string,
  { allowWrites, allowCommands, allowRecordings }: Partial<FolderAllowances>,
): Promise<RequestOutcome<SavedAllowances>> {
  return outcomeOf('saving the allowances of an Environment', async () => {
    // An allowance that was not passed is undefined here, which differs from false: { allowWrites:
    // false } sets allow_writes to false and gives the other two no value.
    const { data } = await call(http, environmentAllowancesEndpoint, {
      params: { id: environmentId },
      body: { allow_writes: allowWrites, allow_commands: allowCommands, allow_recordings: allowRecordings },
    });
    return data;
  });
}
