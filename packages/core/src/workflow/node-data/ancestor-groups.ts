import { fromDate } from '@internationalized/date';
import { isKnownZone } from '../../calendar/time-zones';
import { icons } from '../../look/icons';
import { DISPLAY_TIME_ZONE } from '../../time/time-words';
import type { WorkflowGraph } from '../graph/workflow-graph';
import { pinnedOutputs } from '../pinned-data/pinned-data';
import type { NodeOutput } from '../run/run-endpoints';
import type { InputChoice } from './input-choices';
import type { SchemaGroup } from './schema-groups';

/** The result of reading the output of a node. While it is being read, `output` is missing and `failed` is false. */
export interface OutputRead {
  output?: NodeOutput | undefined;
  failed: boolean;
}

export interface AncestorGroupsParts {
  graph: Pick<WorkflowGraph, 'pinData'>;
  choices: readonly InputChoice[];
  reads: ReadonlyMap<string, OutputRead>;
  /** The index of the shown item in each group. */
  picked: ReadonlyMap<string, number>;
}

/** A group for each node whose items reach the open one. */
export const ancestorGroups = ({ graph, choices, reads, picked }: AncestorGroupsParts): SchemaGroup[] =>
  choices.map(({ value: id, label: title, hint, iconHtml, root, outputs }) => {
    const pinned = pinnedOutputs(graph, id);
    const { output, failed = false } = reads.get(id) ?? {};
    const held: readonly (readonly unknown[])[] | undefined = pinned ?? output?.lines;
    // Only the outputs that lead to the open node are used. For example, it never receives the items of the other
    // output of an IF.
    const items = outputs.flatMap((at) => held?.[at] ?? []);
    const hasRun = pinned !== null || (output && output.run_id !== null);
    return {
      ...{ id, title, hint, iconHtml, root, items },
      itemCount: held ? items.length : null,
      itemAt: picked.get(id) ?? 0,
      state: held ? stateOf(items.length > 0, Boolean(hasRun)) : failed ? 'failed' : 'loading',
    };
  });

function stateOf(hasItems: boolean, hasRun: boolean): SchemaGroup['state'] {
  if (hasItems) return 'ready';
  return hasRun ? 'no-items' : 'never-ran';
}

export const VARIABLES_GROUP_ID = '';

export const WHEN_IT_RUNS = '執行時才知道';

export interface VariablesParts {
  /** The time from which `$now` and `$today` are calculated. */
  at: Date;
  /** The time zone of the workflow, if it has one. */
  timeZone?: string | undefined;
  workflowId: string;
  workflowName: string;
  /** The name of the nearest node before the open one. Empty if there is none. */
  prevNodeName: string;
  /** The variables of the workflow. */
  variables: Readonly<Record<string, unknown>>;
}

/** The values of the time in expressions. The day changes at midnight in the time zone of the workflow. */
export function clockVariables(at: Date, timeZone = DISPLAY_TIME_ZONE) {
  const zone = isKnownZone(timeZone) ? timeZone : DISPLAY_TIME_ZONE;
  const now = fromDate(at, zone).toString().replace(/\[.*$/, '');
  return { $now: now, $today: now.slice(0, 10) };
}

/** The variables that every expression can read. */
function builtInVariables(parts: VariablesParts): Readonly<Record<string, unknown>> {
  return {
    ...clockVariables(parts.at, parts.timeZone),
    $workflow: { id: parts.workflowId, name: parts.workflowName },
    $execution: {
      id: WHEN_IT_RUNS,
      mode: WHEN_IT_RUNS,
      resumeUrl: WHEN_IT_RUNS,
      resumeFormUrl: WHEN_IT_RUNS,
    },
    $prevNode: { name: parts.prevNodeName },
    $runIndex: 0,
    $vars: { ...parts.variables },
  };
}

export const variablesGroup = (parts: VariablesParts): SchemaGroup => ({
  id: VARIABLES_GROUP_ID,
  title: '內建變數',
  hint: '',
  iconHtml: icons.variable,
  itemCount: null,
  root: '',
  items: [builtInVariables(parts)],
  itemAt: 0,
  state: 'ready',
});
