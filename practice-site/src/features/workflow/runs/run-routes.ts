/*
 * Answers the requests that start, list, read, cancel and retry workflow runs, and those that read
 * the items of a pass or a file of a run. Each handler first asks for the workflow, directly or by
 * way of the run or file that leads to it, with the `view` or `edit` right. Runs are started and
 * cancelled by the `workflowRuns` service, and the functions of `run-rows` turn their rows into
 * records. Starting and retrying use the graph as the workflow is saved now, while reading a run
 * shows the graph stored in its own row.
 */
import { EMPTY_GRAPH, type GraphNode, type WorkflowGraph } from '@velmora/core/workflow/graph/workflow-graph';
import { runEndpoints } from '@velmora/core/workflow/run/run-endpoints';
import { found, refusal } from '../../../kit/refusal';
import { serve } from '../../../kit/serve';
import type { Site } from '../../../kit/site';
import { graphOf } from '../../scheduled-work/work-graph';
import { nodeTypeOf } from '../node-types/node-types';
import { askedWorkflow } from '../workflow-kind';
import { assignmentOf } from './assignment-of';
import type { EngineItem } from './engine-items';
import { turnRecordOf, runRecordOf, wholeRunRecordOf, type WorkflowRunRow } from './run-rows';
import { outputsOfTurn, nameIn, newestTurnsOf } from './stored-outputs';

const PER_PAGE = 20;

/**
 * A run is looked up by its id alone, so the right is checked on the workflow that its row names.
 * The result of `askedWorkflow` is dropped, so only an exception from it keeps the run from being
 * returned.
 */
const askedRun = (site: Site, personId: string, id: string, right: 'view' | 'edit') => {
  const run = found(site.tables.workflowRuns.get(id), '找不到這次執行。');
  askedWorkflow(site, personId, run.workflowId, right);
  return run;
};

const nodeIn = (graph: WorkflowGraph, wanted: string): GraphNode => {
  // If two nodes bear the same name, the last one in the graph is taken.
  const node = found(
    graph.nodes.findLast(({ name }) => name === wanted),
    `工作流裡沒有「${wanted}」這個節點。`,
  );
  // `runTurn` passes over a disabled node as `skipped`, so starting at one would do none of its
  // work.
  if (node.disabled === true) throw refusal(422, `「${wanted}」已停用，不能執行。`);
  return node;
};

export const runRoutes = [
  serve(runEndpoints.start, ({ person, params, body }, site) => {
    const { services } = site;
    const { id, graph } = savedWorkflow(site, person.id, params.id, 'edit');
    const node = nodeIn(graph, body.trigger_node);
    // A node of an unknown type has no group and is refused here too. `startNode` below has no
    // such check, because it runs any enabled node by itself.
    if (nodeTypeOf(node.type)?.group !== 'trigger')
      return refusal(422, `「${node.name}」不是觸發節點，不能從它開始。`);
    const run = services.workflowRuns.start({
      workflowId: id,
      personId: person.id,
      graph,
      node,
      mode: 'manual',
    });
    return { data: wholeRunRecordOf(site, person.id, run) };
  }),

  serve(runEndpoints.startNode, async ({ person, params, body }, site) => {
    const { tables, services } = site;
    const { id, graph } = savedWorkflow(site, person.id, params.id, 'edit');
    const run = services.workflowRuns.start({
      workflowId: id,
      personId: person.id,
      graph,
      node: nodeIn(graph, body.node_name),
      mode: 'node',
    });
    // `start` hands back the run before its work is over. The row is therefore read again after
    // this wait, so that the answer has the status and the passes of that moment.
    await services.workflowRuns.endedOrWaiting(run.id);
    return { data: wholeRunRecordOf(site, person.id, found(tables.workflowRuns.get(run.id))) };
  }),

  serve(runEndpoints.list, ({ person, params, query }, site) => {
    const { tables } = site;
    const { id } = askedWorkflow(site, person.id, params.id, 'view');
    const { status, mode, page } = query;
    const runs = tables.workflowRuns
      .where({ workflowId: id })
      .filter((run) => (!status || run.status === status) && (!mode || run.mode === mode))
      .reverse();
    // With 45 matching runs, page 3 takes positions 40 to 59, which gives the last 5, and
    // `last_page` is 3. Without any match `last_page` is still 1. `total` counts the runs after
    // filtering.
    return {
      data: runs
        .slice((page - 1) * PER_PAGE, page * PER_PAGE)
        .map((run) => runRecordOf(site, person.id, run)),
      meta: {
        current_page: page,
        last_page: Math.max(Math.ceil(runs.length / PER_PAGE), 1),
        total: runs.length,
      },
    };
  }),

  serve(runEndpoints.read, ({ person, params }, site) => ({
    data: wholeRunRecordOf(site, person.id, askedRun(site, person.id, params.run, 'view')),
  })),

  serve(runEndpoints.readNode, ({ person, params }, site) => {
    const { id } = askedRun(site, person.id, params.run, 'view');
    // The right was checked for the run in the address only, so the pass must belong to that same
    // run. Searching by its id alone would open passes of other workflows.
    const turn = found(site.tables.workflowRunTurns.find({ id: params.row, runId: id }));
    return { data: { ...turnRecordOf(turn), input_items: turn.inputItems, output_items: turn.outputItems } };
  }),

  serve(runEndpoints.nodeOutput, ({ person, params, query }, site) => {
    const workflow = askedWorkflow(site, person.id, params.id, 'view');
    // A workflow without a saved graph gets an empty one here, whereas `savedWorkflow` refuses it.
    const graph = graphOf(site, workflow) ?? EMPTY_GRAPH;
    const turns = newestTurnsOf(site.tables, workflow.id, graph, query.node_name);
    // `turns` in the answer names every pass found, but the lines, the files and the note come
    // from this last one alone.
    const newest = found(turns.at(-1), '這個節點還沒有執行過。');
    // `lines` and `files` are both built from these lists, so the same position in both means the
    // same item. An item without files gives null, which keeps the positions equal.
    const outputs = outputsOfTurn(newest);
    return {
      data: {
        run_id: newest.runId,
        turns: turns.map((turn) => ({ id: turn.id })),
        lines: outputs.map((items) => items.map(({ json }) => json)),
        files: outputs.map((items) => items.map(({ binary }) => binary ?? null)),
        note: newest.error ?? '',
      },
    };
  }),

  serve(runEndpoints.cancel, ({ person, params }, site) => {
    site.services.workflowRuns.cancel(askedRun(site, person.id, params.run, 'edit').id);
  }),

  serve(runEndpoints.retry, ({ person, params }, site) => {
    const { tables, services } = site;
    const retried = askedRun(site, person.id, params.run, 'edit');
    const { workflowId, mode, startNode } = retried;
    // The failed node may have been corrected since.
    const { graph } = savedWorkflow(site, person.id, workflowId, 'edit');
    if (retried.status !== 'failed') return refusal(422, '只有失敗的執行可以重試。');
    // A node of which the site has not kept all items would run again, and might send its mails twice.
    const turns = tables.workflowRunTurns.where({ runId: retried.id, status: 'success' });
    // Of 1500 items `runTurn` keeps 1000, so the counts differ and the retry is refused. It keeps
    // none once the run is over its limit of characters. Only successful passes matter, as a retry
    // takes over no others.
    if (turns.some(({ outputCount, outputItems }) => outputCount > outputItems.length))
      return refusal(422, '這次執行的資料太多，只留下了一部分，所以不能重試。');
    // The start node may bear another name in the graph saved now, so `nameIn` looks for it there.
    // Without a match the old name is tried, and `nodeIn` refuses if no enabled node has it.
    // `retried` lets `runTurn` take over the passes that succeeded.
    const run = services.workflowRuns.start({
      workflowId,
      personId: person.id,
      graph,
      node: nodeIn(graph, nameIn(graph, startNode, retried.graph) ?? startNode),
      mode,
      startItems: retried.startData === undefined ? undefined : startItemsOf(retried),
      retried,
    });
    // A retry that has to queue is answered with a message instead of a record.
    if (run.status === 'queued')
      return { held: true as const, message: '同時執行的數量已經到上限，輪到它時會自動開始。' };
    return { data: wholeRunRecordOf(site, person.id, run) };
  }),

  serve(runEndpoints.assignment, ({ person, params }, site) => {
    const { id } = askedRun(site, person.id, params.run, 'view');
    return {
      data: assignmentOf(site, found(site.tables.workflowRunTurns.find({ id: params.row, runId: id }))),
    };
  }),

  serve(runEndpoints.fileDownload, ({ person, params }, site) => ({
    data: { url: site.files.urlOf(askedFile(site, person.id, params.file).id) },
  })),

  serve(runEndpoints.filePreview, ({ person, params }, site) => {
    const { id, type } = askedFile(site, person.id, params.file);
    // The list stands further down as a `const`, so it may be read only while a request is
    // handled, not while the module loads.
    if (!DRAWN_TYPES.includes(type)) return refusal(422, '這種檔案不能預覽。');
    return { data: { url: site.files.urlOf(id) } };
  }),
];

/** The pictures that every browser draws. */
const DRAWN_TYPES = ['image/jpeg', 'image/png', 'image/gif', 'image/webp'];

/**
 * Finds the run through the row in `workflowRunFiles` and checks the right there before it touches
 * the stored file. The file itself can be missing although its row exists, which gives the same
 * refusal.
 */
function askedFile(site: Site, personId: string, id: string) {
  const { runId } = found(site.tables.workflowRunFiles.get(id), '找不到這個檔案。');
  askedRun(site, personId, runId, 'view');
  return found(site.files.get(id), '找不到這個檔案。');
}

/**
 * Start data of `[1, 2]` becomes `[{ json: 1 }, { json: 2 }]`. Data that is not an array gives no
 * items.
 */
const startItemsOf = ({ startData }: WorkflowRunRow): EngineItem[] =>
  (Array.isArray(startData) ? startData : []).map((json: unknown) => ({ json }));

/**
 * Checks the right before it reads the graph, and refuses a workflow that has none yet. Callers
 * can thus rely on a graph being there.
 */
function savedWorkflow(site: Site, personId: string, workflowId: string, right: 'view' | 'edit') {
  const row = askedWorkflow(site, personId, workflowId, right);
  return { id: row.id, graph: found(graphOf(site, row), '這個工作流還沒有儲存過。') };
}
