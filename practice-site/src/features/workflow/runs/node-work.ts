import type { StoredFile } from '../../../kit/file-store';
import type { Site } from '../../../kit/site';
import type { RunForm } from '../triggers/run-form';
import type { WorkflowRow } from '../workflow-rows';
import type { EngineItem, ItemLists } from './engine-items';

export type Values = Readonly<Record<string, unknown>>;

/** What the runner of a node type is handed for one pass. */
export interface NodeWork {
  site: Site;
  /** The workflow that runs. Its permissions decide what the node may read and change. */
  workflow: WorkflowRow;
  nodeName: string;
  /** The items of all inputs. */
  items: readonly EngineItem[];
  inputs: ItemLists;
  /**
   * The data with which the run was started, such as a call of its webhook. The trigger returns it. Null if somebody
   * pressed 「執行」.
   */
  startItems: readonly EngineItem[] | null;
  /** The saved parameters by the keys of the fields in the node's form. Their Expressions are not worked out. */
  parameters: Values;
  /** The parameters for each item, with every Expression worked out. */
  workedOut(): Promise<Values[]>;
  /** The parameters for a node that works once for all items: their Expressions read the first item. */
  workedOutOnce(): Promise<Values>;
  /** Runs code that sees all items, and returns what it returns. */
  runCode(code: string): Promise<unknown>;
  /** Lets the run wait until something has happened. */
  waitFor<Value = unknown>(wait: RunWait<Value>): Promise<Value>;
  /** What the node keeps from one of its passes to the next in the same run. */
  memory: Map<string, unknown>;
  /** Keeps a file with the run. Returns its entry for an item's `binary`. */
  keepFile(content: Uint8Array | string, about: Pick<StoredFile, 'name' | 'type'>): Values;
  /** Notes the conversation in which an agent works for the node. */
  assignTo(conversationId: string): void;
}

/** A run waits for some time, for a request to its own address, or for work in the background. */
export type RunWait<Value> =
  | { ms: number }
  | { call: RunCall; form?: RunForm }
  | { until(signal: AbortSignal): Promise<Value> };

export type RunCall = 'webhook' | 'form';

export type NodeRunner = (work: NodeWork) => Promise<ItemLists> | ItemLists;

/** Fails a node with a message for the person. */
export class NodeFailure extends Error {}

/** Each item with the one that it came from, so that later nodes can find its origin. */
export const withOrigins = (items: readonly EngineItem[]): EngineItem[] =>
  items.map((item) => ({ ...item, from: item }));
