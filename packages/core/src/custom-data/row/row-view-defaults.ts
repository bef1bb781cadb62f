import type { RowLayoutEntry } from '../../custom-table/field-layout/row-layout';
import type { FieldValues } from './custom-data-row';

// What a box draws of a row when it is handed nothing else. They are constants because a new object at each draw would
// make the box draw again.

export const TITLE_AND_BODY: readonly RowLayoutEntry[] = [{ kind: 'title' }, { kind: 'body' }];
export const NO_VALUES: FieldValues = {};
export const NO_FLAGS: readonly string[] = [];
