/*
 * Runs another workflow as one step of the current run. The target is looked up with the rights of
 * the calling workflow, started one level deeper and awaited, and only then are its stored status
 * and last turn read.
 */
import { cellText } from '@velmora/core/workflow/node-form/cell-text';
import { MANUAL_TRIGGER } from '@velmora/core/workflow/run/run-button';
import { asWorkflow } from '../../node-form/site-choices';
import { workflowRights } from '../../workflow-kind';
import { NodeFailure, type NodeRunner } from '../node-work';
import { entryOf } from '../start-by-itself';
import { outputsOfTurn } from '../stored-outputs';

const DEEPEST = 5;

/**
 * Passes the items to another workflow, and returns the output of its last node. `depth` counts the runs above this
 * one.
 */
export const runSubWorkflow =
  (depth: number): NodeRunner =>
  async ({ site, workflow, items, workedOutOnce, waitFor }) => {
    const { tables, services } = site;
    const wanted = cellText((await workedOutOnce()).workflow);
    const isOpen = workflowRights.may(site, asWorkflow(workflow.id), wanted, 'view');
    const called = isOpen ? tables.workflows.get(wanted) : undefined;
    const node = called && entryOf(called, MANUAL_TRIGGER);
    if (!called?.graph || !node) throw new NodeFailure('找不到這個工作流，或是它沒有開放給這個工作流。');
    // A run at depth 4 can still start one at depth 5, which in turn can start no other.
    if (depth >= DEEPEST) throw new NodeFailure(`工作流互相執行，最多 ${DEEPEST} 層。`);

    const { id } = services.workflowRuns.start({
      workflowId: called.id,
      personId: null,
      graph: called.graph,
      node,
      mode: 'sub_workflow',
      startItems: items,
      depth: depth + 1,
    });
    await waitFor({
      until(signal) {
        // If the wait is aborted, the started run is cancelled with it instead of going on alone.
        signal.addEventListener('abort', () => services.workflowRuns.cancel(id));
        return services.workflowRuns.ended(id);
      },
    });
    const { status, error } = tables.workflowRuns.get(id)!;
    if (status !== 'success') throw new NodeFailure(`「${called.name}」沒有做完。${error ?? ''}`);
    // A run without turns gives undefined here, which `outputsOfTurn` turns into one empty list.
    const last = tables.workflowRunTurns.where({ runId: id }).at(-1);
    return [
      outputsOfTurn(last)
        .flat()
        .map((item) => ({ ...item, from: items[0] })),
    ];
  };
