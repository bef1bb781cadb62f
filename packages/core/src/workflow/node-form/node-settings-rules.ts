import type { NodeChanges } from '../graph/graph-edits';
import type { GraphNode } from '../graph/workflow-graph';
import { wholeNumberIn } from './field-values';

/** The settings that every node has in addition to the fields of its type. */
export interface NodeSettings {
  name: string;
  notes: string;
  disabled: boolean;
  retryOnFail: boolean;
  maxTries: number;
  /** In milliseconds. */
  waitBetweenTries: number;
  /** One of `FAILURE_CHOICES`, or a value that this build does not know. */
  onError: string;
  /** Null if the node has no limit of its own. */
  turnCap: number | null;
  executeOnce: boolean;
  alwaysOutputData: boolean;
}

export const MOST_TRIES = 5;
export const LONGEST_WAIT_MS = 5000;
export const MOST_TURNS = 10_000;

export const STOP_WORKFLOW = 'stopWorkflow';
export const TO_ERROR_OUTPUT = 'continueErrorOutput';

/** What can happen if a node fails. */
export const FAILURE_CHOICES = [
  { value: STOP_WORKFLOW, label: '停止整個工作流' },
  { value: 'continueRegularOutput', label: '繼續，把錯誤放進一般輸出' },
  { value: TO_ERROR_OUTPUT, label: '繼續，把錯誤送到錯誤輸出' },
] as const;

export const NO_SETTINGS: NodeSettings = Object.freeze({
  name: '',
  notes: '',
  disabled: false,
  retryOnFail: false,
  maxTries: 3,
  waitBetweenTries: 1000,
  onError: STOP_WORKFLOW,
  turnCap: null,
  executeOnce: false,
  alwaysOutputData: false,
});

/**
 * Reads the settings of a node like the site does. A switch is only on if its value is exactly `true`, because a graph
 * that was written by hand may have the text "false".
 */
export function draftOf(node: GraphNode): NodeSettings {
  const turnCap = wholeNumberIn(node.turnCap);
  return {
    name: node.name,
    notes: typeof node.notes === 'string' ? node.notes : '',
    disabled: node.disabled === true,
    retryOnFail: node.retryOnFail === true,
    maxTries: triesWithin(wholeNumberIn(node.maxTries) ?? NO_SETTINGS.maxTries),
    waitBetweenTries: waitWithin(wholeNumberIn(node.waitBetweenTries) ?? NO_SETTINGS.waitBetweenTries),
    onError: typeof node.onError === 'string' && node.onError !== '' ? node.onError : STOP_WORKFLOW,
    turnCap: turnCap === null ? null : turnsWithin(turnCap),
    executeOnce: node.executeOnce === true,
    alwaysOutputData: node.alwaysOutputData === true,
  };
}

/**
 * The changes of a node after its settings were edited. The name is left out, because it must be changed with
 * `renameNode`.
 */
export function nodeChangesOf(
  values: Readonly<Record<string, unknown>>,
  { name: _name, maxTries, waitBetweenTries, turnCap, ...settings }: NodeSettings,
): NodeChanges {
  const held = Object.entries(values).filter(([, value]) => value !== undefined);
  return {
    parameters: Object.fromEntries(held),
    ...settings,
    maxTries: triesWithin(maxTries),
    waitBetweenTries: waitWithin(waitBetweenTries),
    turnCap: turnCap === null ? undefined : turnsWithin(turnCap),
  };
}

const within = (least: number, most: number) => (value: number) =>
  Math.min(Math.max(Math.trunc(value) || 0, least), most);
const triesWithin = within(1, MOST_TRIES);
const waitWithin = within(0, LONGEST_WAIT_MS);
const turnsWithin = within(1, MOST_TURNS);
