/*
 * Saves what the agent may do in one Work Folder without asking. The caller's field names are
 * turned into the site's, the endpoint describes the body and the answer, and `outcomeOf` wraps
 * the call into the outcome that the caller awaits.
 */
import * as v from 'valibot';
import { call, endpoint, idAsText } from '../../http/endpoint';
import type { HttpClient } from '../../http/http-client';
import { outcomeOf, type RequestOutcome } from '../../http/request-outcome';
import type { WorkFolder } from './work-folder';
import type { FolderAllowances } from './work-folder-view';

export const WORK_FOLDERS_PATH = '/ai-agent/api/work-folders';

export type SavedAllowances = Pick<WorkFolder, 'id' | 'allow_writes' | 'allow_commands' | 'allow_recordings'>;

/**
 * The answer must hold writes and commands as booleans, while a missing or null `allow_recordings`
 * is read as false.
 */
export const workFolderAllowancesEndpoint = endpoint({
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
export function saveWorkFolderAllowances(
  http: HttpClient,
  folderId: string,
  { allowWrites, allowCommands, allowRecordings }: Partial<FolderAllowances>,
): Promise<RequestOutcome<SavedAllowances>> {
  return outcomeOf('saving the allowances of a Work Folder', async () => {
    // An allowance that is not given stays undefined, which the optional body fields accept, so
    // false remains distinct from not given.
    const { data } = await call(http, workFolderAllowancesEndpoint, {
      params: { id: folderId },
      body: { allow_writes: allowWrites, allow_commands: allowCommands, allow_recordings: allowRecordings },
    });
    return data;
  });
}
