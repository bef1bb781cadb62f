import type { WorkflowGraph } from '@velmora/core/workflow/graph/workflow-graph';
import { credentialKeysOf } from '@velmora/core/workflow/node-form/field-values';
import type { Site } from '../../kit/site';
import { mayUseCredential, type CredentialRow } from '../credentials/credential-kind';
import { NodeFailure } from './runs/node-work';
import { nodeTypeOf } from './node-types/node-types';

/**
 * Returns the graph without the credentials that the workflow may no longer use. An old version may still name some.
 * `skipped` says from which nodes they were removed.
 */
export function withUsableCredentials(site: Site, workflowId: string, graph: WorkflowGraph) {
  const skipped: string[] = [];
  const nodes = graph.nodes.map((node) => {
    const lost = credentialKeysOf(nodeTypeOf(node.type)).filter((key) => {
      const id = node.parameters?.[key];
      return typeof id === 'string' && id !== '' && !mayUseCredential(site, workflowId, id);
    });
    if (lost.length === 0) return node;
    skipped.push(`「${node.name}」的憑證`);
    const kept = Object.entries(node.parameters ?? {}).filter(([key]) => !lost.includes(key));
    return { ...node, parameters: Object.fromEntries(kept) };
  });
  return { graph: { ...graph, nodes }, skipped };
}

/** The credential that a node holds, if its workflow may use it. */
export function usableCredential(site: Site, workflowId: string, id: unknown): CredentialRow | undefined {
  const held = typeof id === 'string' && id !== '' ? id : null;
  if (held === null) return undefined;
  if (!mayUseCredential(site, workflowId, held))
    throw new NodeFailure('找不到這個憑證，或是它沒有開放給這個工作流。');
  return site.tables.credentials.get(held);
}
