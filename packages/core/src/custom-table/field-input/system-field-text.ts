import { parseFieldDatetime } from '../../datetime/datetime-field';
import type { CustomTableField } from '../field/custom-table-field';
import { toUserShape, UNKNOWN_PERSON_NAME } from '../field/person-value';
import { unknownValueText } from '../field/unknown-value-text';

/**
 * The text of a value that the site fills in: the name of a person, or a time in the device's time zone or in `zone`.
 */
export function systemFieldText(
  { type }: Pick<CustomTableField, 'type'>,
  value: unknown,
  zone?: string,
): string {
  if (type === 'created_by') {
    const person = toUserShape(value);
    return person ? (person.name ?? UNKNOWN_PERSON_NAME) : '';
  }
  const moment = typeof value === 'string' ? parseFieldDatetime(value, zone) : null;
  return moment
    ? moment.toString().slice(0, 'YYYY-MM-DDTHH:mm'.length).replace('T', ' ')
    : unknownValueText(value);
}
