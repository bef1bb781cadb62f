import { atFirstUse } from '../value/at-first-use';

const order = atFirstUse(() => new Intl.Collator('zh-TW', { numeric: true }));

/** Sorts names as a person counts: 環境 2 comes before 環境 10. */
export const compareNames = (one: string, other: string): number => order().compare(one, other);
