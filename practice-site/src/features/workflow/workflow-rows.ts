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
  settings?: OwnWorkflowSettings;
  /** Set while it is in the trash. */
  deletedAt: string | null;
}
