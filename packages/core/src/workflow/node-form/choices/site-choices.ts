import { ownValue } from '../../../value/own-value';
import { holdsExpression } from '../expression/expression-value';
import type { NodeField } from '../node-type';

type Values = Readonly<Record<string, unknown>>;
type Dependent = Pick<NodeField, 'dependsOn'>;

/**
 * The values of other fields on which the options of a field depend. The form reads the options again when one of them
 * changes.
 */
export const dependenciesOf = ({ dependsOn = [] }: Dependent, values: Values): Record<string, unknown> =>
  Object.fromEntries(dependsOn.map((key) => [key, ownValue(values, key) ?? null]));

/**
 * The explanation if there are no options yet, because they depend on a field with an expression, which is only
 * calculated when the node runs.
 */
export function choicesWaitNote(
  { dependsOn = [] }: Dependent,
  values: Values,
  labels: Readonly<Record<string, string>>,
): string {
  const key = dependsOn.find((each) => holdsExpression(ownValue(values, each)));
  if (key === undefined) return '';
  const label = ownValue(labels, key);
  return `${label ? `「${label}」` : '上面的欄位'}使用運算式，執行時才知道有哪些選項。`;
}

export interface ServerFieldRead<Row> {
  /** Empty until the options are read, and after a failure. */
  answer: readonly Row[];
  isReading: boolean;
  /** Empty if the read has not failed. */
  error: string;
}

/** The state of a cached query for a select. */
export function serverFieldReadOf<Row>(
  read: { data?: readonly Row[] | undefined; isFetching: boolean; isError: boolean },
  failureWords: string,
): ServerFieldRead<Row> {
  const { data, isFetching, isError } = read;
  return {
    answer: isError ? [] : (data ?? []),
    isReading: isFetching,
    error: isError && !isFetching ? failureWords : '',
  };
}
