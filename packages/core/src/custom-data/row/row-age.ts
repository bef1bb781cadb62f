import type { BoxRow } from './custom-data-row';

type Dated = Pick<BoxRow, 'updated_at'>;

/** When the row was last changed. Used to detect a response that is older than what is shown. */
export const editTimeOf = ({ updated_at }: Dated): number => Date.parse(updated_at ?? '') || 0;
