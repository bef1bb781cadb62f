import { holdsSameData } from '../../value/holds-same-data';
import type { BoxRow } from './custom-data-row';

type Dated = Pick<BoxRow, 'updated_at'>;

/** When the row was last changed. Used to detect a response that is older than what is shown. */
export const editTimeOf = ({ updated_at }: Dated): number => Date.parse(updated_at ?? '') || 0;

/**
 * The newer copy of a row. The response to a read may be older than the row on the screen, which may come from a save.
 */
export function newerCopy<Row extends Dated>(held: Row | undefined, fresh: Row): Row {
  if (!held || held === fresh) return fresh;
  return editTimeOf(fresh) < editTimeOf(held) || holdsSameData(held, fresh) ? held : fresh;
}
