/*
 * Turns a history record into the short texts that describe it: its time, who changed it, what
 * made it and which record it restored, with an empty text where nothing is known.
 */
import type { HistoryRecord } from './history-record';

/** In the device's time zone, such as "7/15 09:05". */
export function recordTime(at: string | null): string {
  // `new Date(null)` would be the start of 1970, so null becomes NaN, which gives an invalid date.
  const time = new Date(at ?? NaN);
  if (Number.isNaN(time.getTime())) return '';
  const twoDigits = (count: number) => String(count).padStart(2, '0');
  return `${time.getMonth() + 1}/${time.getDate()} ${twoDigits(time.getHours())}:${twoDigits(time.getMinutes())}`;
}

export function recordWho({ starting, people = [], person }: HistoryRecord): string {
  if (starting) return '起點';
  // A single entry in `people` is passed over in favour of `person`.
  return people.length > 1 ? people.map(({ name }) => name).join('、') : (person?.name ?? '');
}

export function recordMadeBy({ agent, workflow }: HistoryRecord): string {
  if (agent) return `AI Agent：${agent.name}`;
  return workflow ? `工作流：${workflow.name}` : '';
}

export function recordRestoredFrom(
  { restored_from }: HistoryRecord,
  records: readonly HistoryRecord[],
): string {
  if (restored_from === null) return '';
  const source = records.find(({ id }) => id === restored_from);
  return source ? `從 ${recordTime(source.created_at)} 的版本還原` : '從一筆已經刪除的版本還原';
}
