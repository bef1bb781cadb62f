/*
 * Keeps and serves the history of commands that ran for coding conversations. An interceptor adds
 * a record before a command step goes on, then completes it from the step's answer; later reads
 * and stops of background commands update the same record. The routes page through these records
 * for the person who began the conversation. A record counts as unfinished while its state is
 * running and ended_at is null.
 */
import { type CommandRecord, commandRecordEndpoints } from '@velmora/core/coding/command-records';
import type { RequestAnswer } from '@velmora/core/platform/signed-request';
import * as v from 'valibot';
import { found, refusal } from '../../kit/refusal';
import { serve } from '../../kit/serve';
import type { Site } from '../../kit/site';
import { reasonWordsOf } from '../ai-agent/orders/result-of';
import type { Interceptor } from '../environments/environments';
import type { CommandRecordRow } from './rows';

const RECORDS_A_PAGE = 20;

/** The fields that the answers to the command steps share. */
const commandResultShape = v.object({
  command_id: v.nullish(v.string(), null),
  exit_code: v.nullish(v.number(), null),
  output: v.optional(v.string(), ''),
  cut: v.optional(v.boolean(), false),
  running: v.optional(v.boolean(), false),
  timed_out: v.optional(v.boolean(), false),
});

export const commandRecordRoutes = [
  serve(commandRecordEndpoints.list, ({ person, params, query: { cursor } }, site) => {
    // With 45 records and no cursor, findIndex gives -1, so the page starts at 0 and next_cursor
    // names the 20th record. The next page starts at 20, and the last at 40 with 5 records and a
    // null cursor. An unknown cursor starts over at the first page.
    const all = recordsOf(site, person.id, params.conversationId);
    // The cursor names the last record of the page before, so newer records do not shift a page.
    const from = all.findIndex(({ id }) => id === cursor) + 1;
    const page = all.slice(from, from + RECORDS_A_PAGE);
    // The list leaves out the output; the route for one record returns it.
    return {
      data: page.map((row) => ({ ...row, output: undefined })),
      next_cursor: from + page.length < all.length ? page.at(-1)!.id : null,
      total: all.length,
    };
  }),

  serve(commandRecordEndpoints.one, ({ person, params }, site) => ({
    data: found(recordsOf(site, person.id, params.conversationId).find(({ id }) => id === params.recordId)),
  })),
];

/** Keeps a record of each command of a Coding Conversation, wherever it runs. */
export const recordCommands =
  (site: Site): Interceptor =>
  async (request, _, goOn) => {
    const { conversationId = '' } = request;
    const records = site.tables.commandRecords;
    if (!site.tables.ai_conversations.get(conversationId)?.is_coding) return goOn();

    // The record is added before the step goes on, so the command is listed as running while its
    // answer is awaited.
    if (request.kind === 'run_command' || request.kind === 'start_background') {
      const { id } = records.add({
        ...NOT_ENDED,
        conversationId,
        kind: request.kind === 'run_command' ? 'run' : 'background',
        command: request.arguments.command,
        folder: request.arguments.folder ?? '.',
        started_at: site.time(),
      });
      const answer = await goOn();
      const change = changeAfter(answer);
      records.patch(id, { ...change, ended_at: change.state === 'running' ? null : site.time() });
      return answer;
    }

    const answer = await goOn();
    if (answer.outcome !== 'done') return answer;
    if (request.kind === 'stop_background') {
      // A stop request without a command_id spreads false, which adds nothing, so every running
      // background record of the conversation is marked as stopped.
      const only = 'command_id' in request.arguments && { command_id: request.arguments.command_id };
      endBackgroundRecord(site, { conversationId, ...only }, 'stopped');
    } else if (request.kind === 'read_background') {
      const which = { conversationId, command_id: request.arguments.command_id };
      const { output, cut, running, exit_code } = v.parse(commandResultShape, answer.result);
      // Each read brings further output, so it is appended. Once a part was cut, output_cut stays
      // true.
      for (const row of records.where(which))
        records.patch(row.id, {
          output: (row.output ?? '') + output,
          output_cut: row.output_cut || cut,
          exit_code,
        });
      if (!running) endBackgroundRecord(site, which, 'ended');
    }
    return answer;
  };

export const NOT_ENDED = {
  command_id: null,
  state: 'running',
  exit_code: null,
  output: null,
  output_cut: false,
  reason: null,
  ended_at: null,
} as const;

/**
 * Touches only records that are still running, so a command already marked stopped keeps that
 * state and its end time when a later read finds it no longer running.
 */
export function endBackgroundRecord(
  site: Site,
  which: Partial<CommandRecordRow>,
  state: CommandRecord['state'],
): void {
  const records = site.tables.commandRecords;
  for (const { id } of records.where({ ...which, kind: 'background', state: 'running' }))
    records.patch(id, { state, ended_at: site.time() });
}

/**
 * A cancelled step counts as stopped; another failure means not_run, with the reason in words
 * where there are some. For a finished step, running takes precedence over timed_out.
 */
function changeAfter(answer: RequestAnswer): Partial<CommandRecordRow> {
  if (answer.outcome !== 'done') {
    if (answer.reason === 'cancelled') return { state: 'stopped' };
    return { state: 'not_run', reason: reasonWordsOf(answer.reason) ?? answer.reason ?? null };
  }
  const { command_id, exit_code, output, cut, running, timed_out } = v.parse(
    commandResultShape,
    answer.result,
  );
  const state = running ? 'running' : timed_out ? 'timed_out' : 'ended';
  return { state, command_id, exit_code, output, output_cut: cut };
}

/** Returns the records of one conversation, newest first. */
function recordsOf({ tables }: Site, personId: string, conversationId: string): CommandRecordRow[] {
  const conversation = tables.ai_conversations.get(conversationId);
  // A missing or deleted conversation is reported as not found before the creator is compared.
  if (found(!conversation?.deleted_at && conversation).creator_id !== personId)
    throw refusal(403, '只有開始這段對話的人看得到指令。');
  return tables.commandRecords
    .where({ conversationId })
    .sort((one, other) => Date.parse(other.started_at) - Date.parse(one.started_at));
}
