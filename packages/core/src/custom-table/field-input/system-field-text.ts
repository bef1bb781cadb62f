import { readInstant } from '../../datetime/datetime-field';
import { deviceTimeText } from '../../time/device-time-text';
import type { CustomTableField } from '../field/custom-table-field';
import { toUserShape, UNKNOWN_PERSON_NAME } from '../field/person-value';
import { unknownValueText } from '../field/unknown-value-text';

/** The text of a value that the site fills in: a time in the device's time zone, or the name of a person. */
export function systemFieldText({ type }: Pick<CustomTableField, 'type'>, value: unknown): string {
  if (type === 'created_by') {
    const person = toUserShape(value);
    return person ? (person.name ?? UNKNOWN_PERSON_NAME) : '';
  }
  const moment = typeof value === 'string' ? readInstant(value) : null;
  return moment ? deviceTimeText(moment).slice(0, 'YYYY-MM-DD HH:mm'.length) : unknownValueText(value);
}
