import type { CustomTableField } from '../field/custom-table-field';

/** The words beside a box that is ticked, and beside one that is not. */
export const checkboxWords = ({
  checkbox_true_text: on,
  checkbox_false_text: off,
}: Pick<CustomTableField, 'checkbox_true_text' | 'checkbox_false_text'>) => ({
  on: on.trim() || '是',
  off: off.trim() || '否',
});
