import type { CustomTableField } from '../field/custom-table-field';
import { fieldIsFilled, titleIsFilled } from '../field/filled-value';

/** Whether a grid cell holds a value. `field` is null for the cell of the title. */
export const cellIsFilled = (field: CustomTableField | null, value: unknown): boolean =>
  field ? fieldIsFilled(field, value) : titleIsFilled(value);
