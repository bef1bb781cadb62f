import type { NodeChanges } from '../graph/graph-edits';
import type { GraphNode } from '../graph/workflow-graph';
import { wholeNumberIn } from './field-values';

/** The settings of a node beside the fields of its type, as the engine reads them. */
export interface NodeSettings {
  name: string;
  notes: string;
  disabled: boolean;
  retryOnFail: boolean;
  maxTries: number;
  /** In milliseconds. */
  waitBetweenTries: number;
  /** One of `FAILURE_CHOICES`, or a word that this program does not know. */
  onError: string;
  /** Null without a limit of its own. */
  turnCap: number | null;
  executeOnce: boolean;
  alwaysOutputData: boolean;
}

export const MOST_TRIES = 5;
export const LONGEST_WAIT_MS = 5000;
export const MOST_TURNS = 10_000;

export const STOP_WORKFLOW = 'stopWorkflow';
export const TO_ERROR_OUTPUT = 'continueErrorOutput';

/** What a node that fails can do. */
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
 * Reads the settings of a node. The engine takes a switch for on only at a real `true`, and a graph written by hand may
 * hold the text "false".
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

/** What an edited node takes over. Only a rename changes the name. */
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
