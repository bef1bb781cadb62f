import type { BoxRow } from './custom-data-row';

type Dated = Pick<BoxRow, 'updated_at'>;

/** When the row was last changed, to tell a late response from a newer one. */
export const editTimeOf = ({ updated_at }: Dated): number => Date.parse(updated_at ?? '') || 0;
