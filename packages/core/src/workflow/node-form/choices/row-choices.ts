import { ownValue } from '../../../value/own-value';
import { isExpression } from '../expression/expression-value';
import { textOf } from '../held-values';
import type { FieldChoice, NodeField } from '../node-type';
import { collectionCell, collectionRows } from '../rows/collection-rows';

/**
 * Adds an option for each row of another field's list, if the field is declared that way. The value is the index of the
 * row.
 */
export function withRowChoices(
  fields: readonly NodeField[],
  values: Readonly<Record<string, unknown>>,
  field: NodeField,
): NodeField {
  const { rowChoices, options = [] } = field;
  const named = Object.values(rowChoices ?? {});
  const collection = fields.find(({ key, kind }) => kind === 'collection' && named.includes(key));
  if (!collection) return field;

  const label = collection.fields?.find(({ key }) => named.includes(key));
  const rows = collectionRows(ownValue(values, collection.key), collection).map((row): FieldChoice => {
    const name = label ? textOf(collectionCell(row, collection, label)).trim() : '';
    return { value: row.at, label: name === '' || isExpression(name) ? `第 ${row.at + 1} 列` : name };
  });
  return { ...field, options: [...options, ...rows] };
}
