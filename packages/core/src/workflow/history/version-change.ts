import { hasSameJson } from '../../json/has-same-json';
import { recordText, type WholeHistoryRecord } from '../../history/history-record';
import { ownValue } from '../../value/own-value';
import { isWorkflowGraph } from '../graph/read-graph';
import { wiresOf, type Wire } from '../graph/wires';
import { EMPTY_GRAPH, type GraphNode, type WorkflowGraph } from '../graph/workflow-graph';
import { draftOf } from '../node-form/node-settings-rules';
import { ONE_WORKFLOW } from '../workflow-endpoints';

/** Under it stand the requests of the versions of a workflow. */
export const workflowHistoryPath = (workflowId: string): string =>
  ONE_WORKFLOW.replace(':id', encodeURIComponent(workflowId));

/** The names of the nodes that differ. A node may be renamed and changed. */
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
    changed: namesWhere(({ held, node }) => !hasSameJson(held.body, node.body)),
  };
  // Beside other changes nobody cares where the cards stand. But two versions that differ in this alone are not the same.
  return isSame(difference)
    ? {
        ...difference,
        changed: namesWhere(({ held, node }) => !hasSameJson(held.node.position, node.node.position)),
      }
    : difference;
}

interface KeyedNode {
  node: GraphNode;
  /** All that the node does, and where its wires lead. */
  body: unknown;
}

interface Pair {
  held: KeyedNode;
  node: KeyedNode;
}

/** By their ids, which a rename leaves alone. */
function nodesByKey(graph: WorkflowGraph): Map<string, KeyedNode> {
  const keyOf = ({ id, name }: GraphNode) => (id ? `id ${id}` : `name ${name}`);
  const keys = new Map(graph.nodes.map((node) => [node.name, keyOf(node)]));
  const wires = new Map<string, Wire[]>();
  for (const wire of wiresOf(graph)) wires.set(wire.from, [...(wires.get(wire.from) ?? []), wire]);
  return new Map(
    graph.nodes.map((node) => {
      const ends = (wires.get(node.name) ?? []).map(({ type, fromLine, end }) => [
        type,
        fromLine,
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
 * All that stands in a node beside its name and place. The window of a node writes every setting, so a node that was only
 * renamed there holds more keys than before, and does the same.
 */
function settingsOf(node: GraphNode): unknown[] {
  const { name: _name, ...settings } = draftOf(node);
  const { id: _id, name: _key, position: _position, parameters = {}, ...others } = node;
  const kept = Object.entries(others).filter(([key]) => !Object.hasOwn(settings, key));
  return [parameters, settings, kept.toSorted(([one], [other]) => (one < other ? -1 : 1))];
}

const isSame = ({ added, removed, renamed, changed }: GraphDifference) =>
  [added, removed, renamed, changed].every((names) => names.length === 0);

/** What a restore of a version would change, read from now to the version. */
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

/** The graph of a version, which may be null for one that was never drawn. Undefined if it cannot be drawn. */
export function graphOfVersion({ content }: WholeHistoryRecord): WorkflowGraph | undefined {
  const graph = content.graph ?? EMPTY_GRAPH;
  return isWorkflowGraph(graph) ? graph : undefined;
}

export interface ShownVersion {
  record: WholeHistoryRecord | null;
  /** The version was read, but cannot be drawn. */
  unreadable: boolean;
}

/** The version to show: the one that was picked last, once it was read. */
export function shownVersion(picked: WholeHistoryRecord | null, pickedId: string | null): ShownVersion {
  const record = picked?.id === pickedId ? picked : null;
  const canDraw = record !== null && graphOfVersion(record) !== undefined;
  return { record: canDraw ? record : null, unreadable: record !== null && !canDraw };
}
