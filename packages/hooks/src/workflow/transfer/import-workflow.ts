import type { QueryClient } from '@tanstack/react-query';
import { serverMessage } from '@velmora/core/http/failure-lines';
import type { HttpClient } from '@velmora/core/http/http-client';
import { atPress } from '@velmora/core/web/press/at-press';
import type { WorkflowGraph } from '@velmora/core/workflow/graph/workflow-graph';
import { workflowAddress } from '@velmora/core/workflow/workflow-address';
import type { GraphStore } from '../graph/graph-store';
import { MAKE_UNSURE, openerOf } from '../list/copy-and-delete-actions';
import { createListedWorkflow } from '../list/workflow-list';

export const IMPORT_FAILED = '匯入失敗，請再試一次。';

/** Replaces the open graph by an imported one. This is an edit, which can be undone in one step and must be saved. */
export function importIntoOpen(store: GraphStore, imported: WorkflowGraph): void {
  const { graph, replace } = store.getState();
  // The old pinned data would otherwise stay if the imported graph has none.
  const { pinData: _oldPins, ...rest } = graph;
  replace({ ...rest, ...imported });
}

export interface ImportAsNewParts {
  /** Asks the person if unsaved work would be lost by going to this address. */
  askBeforeMove(to: string): boolean | Promise<boolean>;
  http: HttpClient;
  queryClient: QueryClient;
  goToWorkflow(id: string): void;
  /** Must close the dialog, unless it already shows another import. */
  closeDialog(): void;
}

/**
 * Creates a workflow from an imported graph and opens it. After a failure the dialog stays open, so that nothing has to be
 * chosen again. Returns the error message, or an empty text.
 */
export async function importAsNew(
  parts: ImportAsNewParts,
  graph: WorkflowGraph,
  name: string,
): Promise<string> {
  if (!(await parts.askBeforeMove(workflowAddress()))) return '';
  const open = openerOf(atPress(), parts.goToWorkflow);
  try {
    const made = await createListedWorkflow(parts.http, parts.queryClient, { name, graph });
    parts.closeDialog();
    open(made);
    return '';
  } catch (error) {
    return serverMessage(error, IMPORT_FAILED, MAKE_UNSURE);
  }
}
