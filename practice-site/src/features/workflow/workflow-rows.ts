import type { WorkflowGraph } from '@velmora/core/workflow/graph/workflow-graph';
import type { SiteTables } from '../../kit/feature';
import { found } from '../../kit/refusal';

export interface WorkflowRow {
  id: string;
  ownerId: string;
  name: string;
  isActive: boolean;
  /** Missing until it is first saved. */
  graph?: WorkflowGraph;
  /** Set while it is in the trash. */
  deletedAt: string | null;
}

export const ownWorkflow = (tables: SiteTables, ownerId: string, id: string): WorkflowRow =>
  found(tables.workflows.find({ id, ownerId, deletedAt: null }), '找不到這個工作流。');
