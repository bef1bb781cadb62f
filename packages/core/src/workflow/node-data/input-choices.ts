import { inputNumbersOf, parentNodesByDepth } from '../graph/graph-parents';
import type { WorkflowGraph } from '../graph/workflow-graph';
import { ITEM_ROOT, rootOfNode } from './data-path';

/** A node whose items reach the open one. */
export interface InputChoice {
  /** Its name. */
  value: string;
  label: string;
  /** The inputs of the open node that it feeds, if there are several. */
  hint: string;
  iconHtml: string;
  /** What the Expressions of its items begin with. */
  root: string;
  /** Its output lines that lead to the open node, counted from 0. */
  lines: readonly number[];
}

export interface InputLook {
  /** The names of the open node's inputs. */
  inputNames: readonly string[];
  iconOf(nodeName: string): string;
}

/** Nearest first. */
export function inputChoices(
  graph: WorkflowGraph,
  nodeName: string,
  { inputNames, iconOf }: InputLook,
): InputChoice[] {
  const inputNumbers = inputNumbersOf(graph, nodeName);
  return parentNodesByDepth(graph, nodeName).map(({ name, depth, lines }) => ({
    value: name,
    label: name,
    hint: (inputNumbers.get(name) ?? [])
      .map((number) => inputNames[number - 1] ?? `輸入 ${number}`)
      .join('、'),
    iconHtml: iconOf(name),
    root: depth === 1 ? ITEM_ROOT : rootOfNode(name),
    lines: lines.toSorted((a, b) => a - b),
  }));
}

/** The node whose items are on the screen: the picked one, as long as it still leads here, or else the nearest. */
export const pickedInput = (choices: readonly InputChoice[], picked: string): InputChoice | undefined =>
  choices.find(({ value }) => value === picked) ?? choices[0];
