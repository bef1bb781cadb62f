import { inputNumbersOf, parentNodesByDepth } from '../graph/graph-parents';
import type { WorkflowGraph } from '../graph/workflow-graph';
import { ITEM_ROOT, rootOfNode } from './data-path';

/** A node whose items reach the open one. */
export interface InputChoice {
  /** The name of the node. */
  value: string;
  label: string;
  /** The inputs of the open node to which it is connected, if there are several. */
  hint: string;
  iconHtml: string;
  /** The beginning of expressions for its items. */
  root: string;
  /** The indexes of its outputs that lead to the open node. */
  outputs: readonly number[];
}

export interface InputLook {
  /** The names of the open node's inputs. */
  inputNames: readonly string[];
  iconOf(nodeName: string): string;
}

/** The nearest node comes first. */
export function inputChoices(
  graph: WorkflowGraph,
  nodeName: string,
  { inputNames, iconOf }: InputLook,
): InputChoice[] {
  const inputNumbers = inputNumbersOf(graph, nodeName);
  return parentNodesByDepth(graph, nodeName).map(({ name, depth, outputs }) => ({
    value: name,
    label: name,
    hint: (inputNumbers.get(name) ?? [])
      .map((number) => inputNames[number - 1] ?? `輸入 ${number}`)
      .join('、'),
    iconHtml: iconOf(name),
    root: depth === 1 ? ITEM_ROOT : rootOfNode(name),
    outputs: outputs.toSorted((a, b) => a - b),
  }));
}

/** The node whose items are shown: the picked one if it still leads to the open node, or else the nearest. */
export const pickedInput = (choices: readonly InputChoice[], picked: string): InputChoice | undefined =>
  choices.find(({ value }) => value === picked) ?? choices[0];
