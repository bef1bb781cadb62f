import type { RowLayoutEntry } from '../../custom-table/field-layout/row-layout';
import type { FieldValues } from './custom-data-row';

// The default props of a row's dialog. They are constants, because a new object at each render would cause another
// render.

export const TITLE_AND_BODY: readonly RowLayoutEntry[] = [{ kind: 'title' }, { kind: 'body' }];
export const NO_VALUES: FieldValues = {};
export const NO_FLAGS: readonly string[] = [];
