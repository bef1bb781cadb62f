import { ownValue } from '../../../value/own-value';
import { holdsExpression } from '../expression/expression-value';
import type { NodeField } from '../node-type';

type Values = Readonly<Record<string, unknown>>;
type Dependent = Pick<NodeField, 'dependsOn'>;

/** The values on which the choices of a field rest. Only a change of one of them makes the form ask again. */
export const dependenciesOf = ({ dependsOn = [] }: Dependent, values: Values): Record<string, unknown> =>
  Object.fromEntries(dependsOn.map((key) => [key, ownValue(values, key) ?? null]));

/** Says why the site has no choices yet: one of the fields on which they rest is worked out when the node runs. */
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
  /** Empty while none has come, and after a failure. */
  answer: readonly Row[];
  isReading: boolean;
  /** Empty unless the read failed. */
  error: string;
}

/** A cached read as a picker shows it. */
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
