import type { BackgroundCommand } from '../platform/local-folder-actions';
import type { CommandRecord, WholeCommandRecord } from './command-records';

/** One row of 指令: a record, a Background Command that runs now, or both. */
export interface CommandRowData {
  record: CommandRecord | null;
  live: BackgroundCommand | null;
}

/**
 * Joins the site's records with the Background Commands that run now. Those without a record come first.
 *
 * The site learns of a Background Command's end only when an agent asks, so its record may say "running" for ever.
 * A `current` live list, one that was read after these records were known, settles that.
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

/** A record learns its command's id seconds after the command is listed. Until then its text stands in for the id. */
function isStarting({ kind, state, command_id, command }: CommandRecord, live: BackgroundCommand): boolean {
  return kind === 'background' && state === 'running' && command_id === null && command === live.command;
}

/** Changes whenever a record comes or goes, or learns which Background Command it follows. */
export function namedIdsOf(records: readonly CommandRecord[]): string {
  return records.flatMap(({ id, command_id }) => (command_id === null ? id : [id, command_id])).join(' ');
}

export function commandRowState({ record }: CommandRowData): CommandRecord['state'] {
  return record?.state ?? 'running';
}

/** The record as its window read it. If the list already knows that the command has ended, the end is added. */
export function wholeRecordAsListed(read: WholeCommandRecord, listed: CommandRecord): WholeCommandRecord {
  if (read.state !== 'running' || listed.state === 'running') return read;
  const { state, exit_code, ended_at, reason } = listed;
  return { ...read, state, exit_code, ended_at, reason };
}
