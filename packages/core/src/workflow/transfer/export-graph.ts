import { readableJson } from '../../json/readable-json';
import { cutText } from '../../text/cut-text';
import type { MadeFile } from '../../platform/platform-interfaces';
import { isPlainRecord } from '../../value/is-plain-record';
import { positionOf } from '../graph/node-position';
import { endIndexOf } from '../graph/read-graph';
import { isConnectionEnd } from '../graph/graph-connections';
import type { GraphNode, WorkflowGraph, Connections } from '../graph/workflow-graph';
import { credentialKeysOf } from '../node-form/field-values';
import type { WorkflowCredential } from '../node-form/node-form-endpoints';
import type { NodeTypeLookup } from '../node-form/node-type';
import { withoutSecrets } from './without-secrets';

/**
 * Data from the site that is needed for exports and imports. Wait until both are loaded: without the node types,
 * passwords are not found, and without the credentials, all of them count as missing.
 */
export interface TransferParts {
  typeOf: NodeTypeLookup;
  /** The credentials that the workflow may use. */
  credentials: readonly WorkflowCredential[];
}

/** Replaces the id of a credential in an exported node, because ids are only valid on one site. */
export interface NamedCredential {
  name: string;
  type: string;
}

/**
 * The graph for sharing: with the names of credentials instead of their ids, and without passwords. A node of an unknown
 * type stays as it is, so it may still contain a password.
 */
export function credentialsToNames(
  graph: WorkflowGraph,
  { typeOf, credentials }: TransferParts,
): WorkflowGraph {
  const byId = new Map(credentials.map((credential) => [credential.id, credential]));
  const nodes = graph.nodes.map((node): GraphNode => {
    const type = typeOf(node.type);
    if (!type) return node;

    const parameters = { ...withoutSecrets(node.parameters ?? {}, type.fields) };
    const named: [string, NamedCredential][] = [];
    for (const key of credentialKeysOf(type)) {
      const id = parameters[key];
      if (typeof id !== 'string' && typeof id !== 'number') continue;
      delete parameters[key];
      // Without a name, nothing is exported, because an invented one could match a wrong credential at the other site.
      const found = byId.get(String(id));
      if (found) named.push([key, { name: found.name, type: found.type }]);
    }
    return {
      ...node,
      ...(node.parameters && { parameters }),
      ...(named.length > 0 && { credentials: Object.fromEntries(named) }),
    };
  });
  return { ...graph, nodes };
}

/** The content of the exported file, which the dialog shows too. */
export const exportGraph = (graph: WorkflowGraph, parts: TransferParts): string =>
  readableJson(credentialsToNames(importableGraph(graph), parts));

export const exportFileOf = (text: string, workflowName: string, at: Date): MadeFile => ({
  name: fileNameFor(workflowName, at),
  type: 'application/json',
  text,
});

/** The characters that are not allowed in file names on Windows, macOS or Linux. */
// oxlint-disable-next-line no-control-regex -- control characters are among them
const NOT_IN_A_FILE_NAME = /[\u0000-\u001f\u007f\\/:*?"<>|]/g;
/** Even in Chinese, a name of this length and the date fit into the 255 bytes that Linux allows. */
const LONGEST_STEM = 75;

/** The date distinguishes copies that were saved at different times. */
export function fileNameFor(workflowName: string, at: Date): string {
  const day = [at.getFullYear(), at.getMonth() + 1, at.getDate()].map((part) =>
    String(part).padStart(2, '0'),
  );
  const stem = workflowName
    .replace(NOT_IN_A_FILE_NAME, '-')
    .trim()
    .replace(/^-+|-+$/g, '');
  return `${cutText(stem, LONGEST_STEM) || 'workflow'}-${day.join('-')}.json`;
}

/**
 * Removes connections to missing nodes, and adds missing positions, because an import would refuse them. A workflow
 * that was written by hand may have both, although the canvas does not show it.
 */
function importableGraph(graph: WorkflowGraph): WorkflowGraph {
  const names = new Set(graph.nodes.map(({ name }) => name));
  const leadsToNode = (end: unknown) =>
    isConnectionEnd(end) && names.has(end.node) && (endIndexOf(end.index) ?? -1) >= 0;
  const outputsIn = (outputs: unknown[]) =>
    outputs.map((ends) => (Array.isArray(ends) ? ends.filter(leadsToNode) : null));

  const connections = Object.entries<unknown>(graph.connections ?? {}).flatMap(([from, byType]) => {
    if (!names.has(from) || !isPlainRecord(byType)) return [];
    const types = Object.entries(byType).flatMap(([type, outputs]) =>
      Array.isArray(outputs) ? [[type, outputsIn(outputs)] as const] : [],
    );
    return [[from, Object.fromEntries(types)] as const];
  });
  return {
    ...graph,
    nodes: graph.nodes.map(placed),
    connections: Object.fromEntries(connections) as Connections,
  };
}

function placed(node: GraphNode): GraphNode {
  const { x, y } = positionOf(node);
  return { ...node, position: [x, y] };
}
