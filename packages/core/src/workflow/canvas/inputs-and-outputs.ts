import { ownValue } from '../../value/own-value';
import type { GraphNode } from '../graph/workflow-graph';
import { shownChoices } from '../node-form/choices/saved-choice';
import { isFieldVisible } from '../node-form/field-visibility';
import { wholeNumberIn } from '../node-form/field-values';
import { TO_ERROR_OUTPUT } from '../node-form/node-settings-rules';
import type { NodeType } from '../node-form/node-type';

// A node of an unknown type has one input and one output, so that it can be connected.

type Values = Readonly<Record<string, unknown>>;

/** The key of the parameter with the number of inputs. */
const COUNT_KEY = 'numberInputs';

const MOST_INPUTS = 10;

/** `values` are the parameters of the node, either saved or being edited. */
export function inputCount(type: NodeType | null | undefined, values: Values = {}): number {
  const declared = Math.max(type?.inputs ?? 1, 1);
  if (!type?.dynamicInputs) return declared;

  // The number is ignored if its field is hidden in the current mode of the node.
  const field = type.fields.find(({ key }) => key === COUNT_KEY);
  if (!field || !isFieldVisible(field, shownChoices(type.fields, values))) return declared;
  const wanted = wholeNumberIn(ownValue(values, COUNT_KEY)) ?? declared;
  return Math.min(Math.max(wanted, declared), MOST_INPUTS);
}

export function inputNamesOf(type: NodeType | null | undefined, values?: Values): readonly string[] {
  const names = type?.inputNames ?? [];
  const count = inputCount(type, values);
  if (count <= names.length) return names;
  return Array.from({ length: count }, (_, at) => names[at] ?? `輸入 ${at + 1}`);
}

export const outputCount = (type: NodeType | null | undefined): number => type?.outputs.length || 1;

/** Whether the node has an additional output for errors, after those of its type. */
export const hasErrorOutput = ({ onError }: Pick<GraphNode, 'onError'>): boolean =>
  onError === TO_ERROR_OUTPUT;

/** The name of each output. Empty for one without a name. */
export function outputNamesOf(type: NodeType | null | undefined, node: Pick<GraphNode, 'onError'>): string[] {
  const names = Array.from({ length: outputCount(type) }, (_, at) => type?.outputNames[at] ?? '');
  return hasErrorOutput(node) ? [...names, '錯誤'] : names;
}

/** The names of the outputs for tabs. An output without a name gets a default one. */
export const outputLabelsOf = (
  type: NodeType | null | undefined,
  node: Pick<GraphNode, 'onError'>,
): string[] => outputNamesOf(type, node).map((name, at) => name || defaultOutputName(at));

export const outputLabel = (names: readonly string[], at: number): string =>
  names[at] ?? defaultOutputName(at);

const defaultOutputName = (at: number): string => `輸出線 ${at + 1}`;
