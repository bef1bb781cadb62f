import type { BackgroundCommand } from '../platform/local-folder-actions';
import type { CommandRecord, WholeCommandRecord } from './command-records';

/** One row in the section 指令: a record, a running Background Command, or both. */
export interface CommandRowData {
  record: CommandRecord | null;
  live: BackgroundCommand | null;
}

/**
 * Combines the site's records with the running Background Commands. Those without a record come first.
 *
 * The site learns of the end of a Background Command only when an agent asks, so its record may stay at "running". If
 * the list of running commands is `current`, which means newer than the records, a command that is missing in it has
 * ended.
 */
export function commandRowsOf(
  records: readonly CommandRecord[],
  { commands, current }: { commands: readonly BackgroundCommand[]; current: boolean },
): CommandRowData[] {
  const unrecorded = new Set(
    commands.filter(({ id }) => !records.some((record) => record.command_id === id)),
  );
  const recorded = records.map((record): CommandRowData => {
    const live =
      commands.find(({ id }) => id === record.command_id) ??
      [...unrecorded].findLast((command) => isStarting(record, command)) ??
      null;
    if (live) unrecorded.delete(live);
    const hasEnded = record.state === 'running' && record.command_id !== null && current && !live;
    return { record: hasEnded ? { ...record, state: 'ended' } : record, live };
  });
  return [...[...unrecorded].reverse().map((live) => ({ record: null, live })), ...recorded];
}

/**
 * A record gets its command's id seconds after the command is listed. Until then it is matched by the text of the
 * command.
 */
function isStarting({ kind, state, command_id, command }: CommandRecord, live: BackgroundCommand): boolean {
  return kind === 'background' && state === 'running' && command_id === null && command === live.command;
}

/** A text that changes when a record is added or removed, or gets the id of its Background Command. */
export function namedIdsOf(records: readonly CommandRecord[]): string {
  return records.flatMap(({ id, command_id }) => (command_id === null ? id : [id, command_id])).join(' ');
}

export function commandRowState({ record }: CommandRowData): CommandRecord['state'] {
  return record?.state ?? 'running';
}

/**
 * The record as it was read for its window. If the list already shows that the command has ended, the end is taken from
 * there.
 */
export function wholeRecordAsListed(read: WholeCommandRecord, listed: CommandRecord): WholeCommandRecord {
  if (read.state !== 'running' || listed.state === 'running') return read;
  const { state, exit_code, ended_at, reason } = listed;
  return { ...read, state, exit_code, ended_at, reason };
}
