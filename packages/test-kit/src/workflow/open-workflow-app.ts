import type { WorkflowGraph } from '@velmora/core/workflow/graph/workflow-graph';
import type { ComponentType } from 'react';
// Imported for its types only: the feature declares the names of its tables.
import type {} from '../../../../practice-site/src/features/workflow/feature';
import type { WorkflowRow } from '../../../../practice-site/src/features/workflow/workflow-rows';
import { openApp, type OpenAppOptions } from '../apps/open-app';

export const OPEN_WORKFLOW_ID = 'order-mails';

export interface OpenWorkflowAppOptions extends Omit<OpenAppOptions, 'app'> {
  /** The workflow app's entry. */
  app: ComponentType;
  /** The saved graph of the workflow that the address names. */
  graph?: WorkflowGraph;
  /** Further columns of that workflow. */
  workflow?: Partial<WorkflowRow>;
  /** Further workflows. */
  others?: readonly WorkflowRow[];
}

/** Draws the workflow app on 林's workflow 訂單通知, over a practice site whose engine runs it. */
export function openWorkflowApp({ graph, workflow, others = [], data, ...options }: OpenWorkflowAppOptions) {
  const row: WorkflowRow = { ...workflowRow(OPEN_WORKFLOW_ID, '訂單通知'), graph, ...workflow };
  return openApp({
    at: `/workflow/${row.id}`,
    ...options,
    data: { ...data, workflows: [row, ...others] },
  });
}

/** One of 林's private workflows, without a graph unless `columns` say otherwise. */
export const workflowRow = (id: string, name: string, columns: Partial<WorkflowRow> = {}): WorkflowRow => ({
  id,
  ownerId: 'lin',
  name,
  isActive: false,
  deletedAt: null,
  ...columns,
});
