import * as v from 'valibot';
import { MESSAGE_API_PATH } from '../conversation/message-api-path';
import { call, endpoint, idAsText, idOrNull, rowsOf } from '../http/endpoint';
import type { HttpClient } from '../http/http-client';
import { failureOf } from '../http/request-failures';

const textOrNull = v.nullable(v.string());
const wholeNumber = v.pipe(v.number(), v.integer());

const commandRecordShape = v.object({
  id: idAsText,
  /** "background", or the site's own word for a command whose end the agent waits for. */
  kind: v.string(),
  command: v.string(),
  /** A path inside the Environment. */
  folder: v.string(),
  /** The id of this Background Command in the list of running ones. */
  command_id: idOrNull,
  state: v.picklist(['running', 'ended', 'timed_out', 'stopped', 'not_run']),
  exit_code: v.nullable(wholeNumber),
  output_cut: v.boolean(),
  /** Why it was not run. */
  reason: textOrNull,
  started_at: v.string(),
  ended_at: textOrNull,
});

/** The site's record of one command that the agents of a Coding Conversation ran in its Environment. */
export type CommandRecord = v.InferOutput<typeof commandRecordShape>;
export type WholeCommandRecord = CommandRecord & { output: string | null };

export interface CommandRecordsPage {
  /** Newest first. */
  records: CommandRecord[];
  nextCursor: string | null;
  total: number;
}

const PATH = `${MESSAGE_API_PATH}/ai/conversations/:conversationId/command-records` as const;

/** Both requests are refused for everybody but the person who started the conversation. */
export const commandRecordEndpoints = {
  list: endpoint({
    method: 'GET',
    path: PATH,
    query: v.object({ cursor: v.optional(v.string()) }),
    answer: v.object({ data: rowsOf(commandRecordShape), next_cursor: textOrNull, total: wholeNumber }),
  }),
  one: endpoint({
    method: 'GET',
    path: `${PATH}/:recordId`,
    answer: v.object({ data: v.object({ ...commandRecordShape.entries, output: textOrNull }) }),
  }),
};

/** Reads the newest page if the cursor is null. */
export async function readCommandRecords(
  http: HttpClient,
  conversationId: string,
  cursor: string | null,
): Promise<CommandRecordsPage> {
  const page = await call(http, commandRecordEndpoints.list, {
    params: { conversationId },
    query: cursor === null ? {} : { cursor },
  });
  return { records: page.data, nextCursor: page.next_cursor, total: page.total };
}

export async function readCommandRecord(
  http: HttpClient,
  conversationId: string,
  recordId: string,
): Promise<WholeCommandRecord> {
  return (await call(http, commandRecordEndpoints.one, { params: { conversationId, recordId } })).data;
}

/** Whether a read failed because the person may not see the records. */
export function isRefused(error: unknown): boolean {
  const status = failureOf(error)?.status;
  return status === 403 || status === 404;
}
