import { holdsSameData } from '../../value/holds-same-data';
import { isPlainRecord } from '../../value/is-plain-record';
import { trimLikeTheServer } from '../trim-like-the-server';
import { sentListOf } from './list-over-newest';

const MOMENT = /^\d{4}-\d\d-\d\d(T\d\d:|$)/;

/**
 * Whether two values of a field are the same, although one was sent and the other was read: the site adds names to ids,
 * trims texts, writes moments in its own form, and leaves out boxes that are not ticked.
 */
export const isSameValue = (one: unknown, other: unknown): boolean =>
  holdsSameData(plainValueOf(one), plainValueOf(other));

const plainValueOf = (value: unknown): unknown[] =>
  (sentListOf(value) ?? []).map(plainItemOf).filter((item) => item !== '' && item !== false);

function plainItemOf(item: unknown): unknown {
  if (isPlainRecord(item) && 'start' in item)
    return [item.start, item.end].filter(Boolean).map(plainItemOf).join();
  if (typeof item === 'number') return String(item);
  if (typeof item !== 'string') return item;
  return MOMENT.test(item) ? String(Date.parse(item) || item) : trimLikeTheServer(item);
}
