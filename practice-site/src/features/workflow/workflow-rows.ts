import type { WorkflowGraph } from '@velmora/core/workflow/graph/workflow-graph';
import type { OwnWorkflowSettings } from '@velmora/core/workflow/workflow-record';

export interface WorkflowRow {
  id: string;
  ownerId: string;
  /** Missing or null for a private workflow. */
  projectId?: string | null;
  name: string;
  description?: string | null;
  isActive: boolean;
  /** Missing until it is first saved. */
  graph?: WorkflowGraph;
  /** The id of the saved version of the graph, which the client may choose. Missing until the graph is first saved. */
  graphVersion?: string;
  settings?: OwnWorkflowSettings;
  /** Sent with the request that made it. The same person gets this workflow again for the same key. */
  clientKey?: string | null;
  /** Set while it is in the trash. */
  deletedAt: string | null;
}
