import { cutText } from '../../text/cut-text';
import type { MadeFile } from '../../platform/platform-interfaces';
import type { GraphNode, WorkflowGraph } from '../graph/workflow-graph';
import { credentialKeysOf } from '../node-form/field-values';
import type { WorkflowCredential } from '../node-form/node-form-endpoints';
import type { NodeTypeLookup } from '../node-form/node-type';
import { importableGraph } from './importable-graph';
import { withoutSecrets } from './without-secrets';

/**
 * What only the site knows of a graph that leaves or comes in. Wait until both were read: without the node types the
 * passwords of a graph are not found, and without the credentials all of them count as gone.
 */
export interface TransferParts {
  typeOf: NodeTypeLookup;
  /** Those that the workflow may use. */
  credentials: readonly WorkflowCredential[];
}

/** Stands in an exported node in place of a credential's id, which means nothing on another site. */
export interface NamedCredential {
  name: string;
  type: string;
}

/** The graph as it may be shared: credentials by their names, and no password. */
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
      // A made-up name would be matched with whatever shares it on the other side.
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

/** The text of the file, which the dialog shows as well. */
export const exportGraph = (graph: WorkflowGraph, parts: TransferParts): string =>
  JSON.stringify(credentialsToNames(importableGraph(graph), parts), null, 2);

export const exportFileOf = (text: string, workflowName: string, at: Date): MadeFile => ({
  name: fileNameFor(workflowName, at),
  type: 'application/json',
  text,
});

/** The characters that Windows, macOS or Linux refuses. */
// oxlint-disable-next-line no-control-regex -- control characters are among them
const NOT_IN_A_FILE_NAME = /[\u0000-\u001f\u007f\\/:*?"<>|]/g;
/** With the date, the longest name of Chinese characters that Linux takes. */
const LONGEST_STEM = 75;

/** The date tells apart two copies that somebody kept before two changes. */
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
