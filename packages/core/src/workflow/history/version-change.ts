import { recordText, type WholeHistoryRecord } from '../../history/history-record';
import { holdsSameData } from '../../value/holds-same-data';
import { ownValue } from '../../value/own-value';
import { isWorkflowGraph } from '../graph/read-graph';
import { connectionsOf, type GraphConnection } from '../graph/graph-connections';
import { EMPTY_GRAPH, type GraphNode, type WorkflowGraph } from '../graph/workflow-graph';
import { draftOf } from '../node-form/node-settings-rules';
import { ONE_WORKFLOW } from '../workflow-endpoints';

/** The path of a workflow. The requests for its versions are below it. */
export const workflowHistoryPath = (workflowId: string): string =>
  ONE_WORKFLOW.replace(':id', encodeURIComponent(workflowId));

/** The names of the nodes that differ. A node may be both renamed and changed. */
export interface GraphDifference {
  added: readonly string[];
  removed: readonly string[];
  renamed: readonly Renamed[];
  changed: readonly string[];
}

interface Renamed {
  from: string;
  to: string;
}

export function diffGraphs(before: WorkflowGraph, after: WorkflowGraph): GraphDifference {
  const [old, now] = [nodesByKey(before), nodesByKey(after)];
  const pairs = [...now].flatMap(([key, node]) => {
    const held = old.get(key);
    return held ? [{ held, node }] : [];
  });
  const namesWhere = (differs: (pair: Pair) => boolean) =>
    pairs.filter(differs).map(({ node }) => node.node.name);

  const difference: GraphDifference = {
    added: [...now].flatMap(([key, { node }]) => (old.has(key) ? [] : [node.name])),
    removed: [...old].flatMap(([key, { node }]) => (now.has(key) ? [] : [node.name])),
    renamed: pairs
      .map(({ held, node }) => ({ from: held.node.name, to: node.node.name }))
      .filter(({ from, to }) => from !== to),
    changed: namesWhere(({ held, node }) => !holdsSameData(held.body, node.body)),
  };
  // Moved nodes are only mentioned if there are no other differences.
  return isSame(difference)
    ? {
        ...difference,
        changed: namesWhere(({ held, node }) => !holdsSameData(held.node.position, node.node.position)),
      }
    : difference;
}

interface KeyedNode {
  node: GraphNode;
  /** Everything that affects what the node does, and its connections. */
  body: unknown;
}

interface Pair {
  held: KeyedNode;
  node: KeyedNode;
}

/** The nodes are compared by id, because a renamed node keeps its id. */
function nodesByKey(graph: WorkflowGraph): Map<string, KeyedNode> {
  const keyOf = ({ id, name }: GraphNode) => (id ? `id ${id}` : `name ${name}`);
  const keys = new Map(graph.nodes.map((node) => [node.name, keyOf(node)]));
  const connections = new Map<string, GraphConnection[]>();
  for (const connection of connectionsOf(graph))
    connections.set(connection.from, [...(connections.get(connection.from) ?? []), connection]);
  return new Map(
    graph.nodes.map((node) => {
      const ends = (connections.get(node.name) ?? []).map(({ type, fromOutput, end }) => [
        type,
        fromOutput,
        keys.get(end.node) ?? null,
        end.index,
      ]);
      return [
        keyOf(node),
        { node, body: [...settingsOf(node), ends, ownValue(graph.pinData, node.name) ?? null] },
      ];
    }),
  );
}

/**
 * All settings of a node except for its name and position. The dialog of a node saves default values too, so they are
 * filled in here. Otherwise a node that was only renamed would count as changed.
 */
function settingsOf(node: GraphNode): unknown[] {
  const { name: _name, ...settings } = draftOf(node);
  const { id: _id, name: _key, position: _position, parameters = {}, ...others } = node;
  const kept = Object.entries(others).filter(([key]) => !Object.hasOwn(settings, key));
  return [parameters, settings, kept.toSorted(([one], [other]) => (one < other ? -1 : 1))];
}

const isSame = ({ added, removed, renamed, changed }: GraphDifference) =>
  [added, removed, renamed, changed].every((names) => names.length === 0);

/** What restoring a version would change. */
export interface VersionChange extends GraphDifference {
  name: Renamed | null;
  description: boolean;
}

export interface WorkflowBasics {
  name: string;
  description: string | null;
}

export function versionChange(
  graphNow: WorkflowGraph,
  basicsNow: WorkflowBasics,
  record: WholeHistoryRecord,
): VersionChange {
  const name = recordText(record, 'name');
  return {
    name: name === basicsNow.name ? null : { from: basicsNow.name, to: name },
    description: recordText(record, 'description') !== (basicsNow.description ?? ''),
    ...diffGraphs(graphNow, graphOfVersion(record) ?? EMPTY_GRAPH),
  };
}

export const changesNothing = (change: VersionChange): boolean =>
  change.name === null && !change.description && isSame(change);

/** The graph of a version. It is empty if nothing was ever added to it, and undefined if it cannot be shown. */
function graphOfVersion({ content }: WholeHistoryRecord): WorkflowGraph | undefined {
  const graph = content.graph ?? EMPTY_GRAPH;
  return isWorkflowGraph(graph) ? graph : undefined;
}

export interface ShownVersion {
  record: WholeHistoryRecord | null;
  /** Whether the version was read but cannot be shown. */
  unreadable: boolean;
}

/** The version to show: the one that was picked last, once it is loaded. */
export function shownVersion(picked: WholeHistoryRecord | null, pickedId: string | null): ShownVersion {
  const record = picked?.id === pickedId ? picked : null;
  const canDraw = record !== null && graphOfVersion(record) !== undefined;
  return { record: canDraw ? record : null, unreadable: record !== null && !canDraw };
}
