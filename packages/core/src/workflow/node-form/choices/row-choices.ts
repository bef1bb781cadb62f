import { ownValue } from '../../../value/own-value';
import { isExpression } from '../expression/expression-value';
import { textOf } from '../held-values';
import type { FieldChoice, NodeField } from '../node-type';
import { collectionCell, collectionRows } from '../rows/collection-rows';

/** The field with one more choice for each row of a sibling collection, if it offers these. A choice is a row's place. */
export function withRowChoices(
  fields: readonly NodeField[],
  values: Readonly<Record<string, unknown>>,
  field: NodeField,
): NodeField {
  const { rowChoices, options = [] } = field;
  const collection = rowChoices && fields.find(({ key }) => key === rowChoices.field);
  if (!collection) return field;

  const label = collection.fields?.find(({ key }) => key === rowChoices.labelKey);
  const rows = collectionRows(ownValue(values, collection.key), collection).map((row): FieldChoice => {
    const name = label ? textOf(collectionCell(row, collection, label)).trim() : '';
    return { value: row.at, label: name === '' || isExpression(name) ? `第 ${row.at + 1} 列` : name };
  });
  return { ...field, options: [...options, ...rows] };
}
