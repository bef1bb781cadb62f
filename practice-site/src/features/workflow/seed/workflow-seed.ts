/*
 * Plants the bookshop's workflows and, as a second seed, the runs that they had earlier. Each
 * workflow goes through `putWorkflow`, which writes the row, its rights and the start of its
 * history together. The second seed reads graphs and owners from those rows, so it needs the
 * first. It carries out each run, waits for its end and only then shifts the stored times back.
 */
import type { WorkflowGraph } from '@velmora/core/workflow/graph/workflow-graph';
import type { Seed } from '../../../kit/feature';
import type { Site } from '../../../kit/site';
import { workflowHistory, workflowRights } from '../workflow-kind';
import type { WorkflowRow } from '../workflow-rows';
import { BY_HAND_GRAPH, NEW_BOOKS_GRAPH, NEWSLETTER_GRAPH, ORDERS_GRAPH } from './seeded-graphs';
import { SEEDED_WORKFLOWS as ID } from './seeded-workflows';
import { SEEDED_PROJECTS } from '../../people/seeded-projects';

/** The bookshop's workflows. `SEEDED_WORKFLOWS` tells what each is for. */
export const workflowSeed: Seed = {
  needs: ['roles', 'customData', 'credentials', 'variables'],
  plant(site) {
    // The only workflow that starts switched on; `putWorkflow` leaves the others off.
    putWorkflow(site, {
      id: ID.orders,
      projectId: SEEDED_PROJECTS.harbour,
      name: '每日訂單整理',
      description: '挑出貴的書，先寄信給店長。',
      isActive: true,
      graph: ORDERS_GRAPH,
    });
    putWorkflow(site, {
      id: ID.newBooks,
      ownerId: 'chen',
      projectId: SEEDED_PROJECTS.atrium,
      name: '新書上架',
      description: '把書名和售價合成上架說明。',
      graph: NEW_BOOKS_GRAPH,
    });
    // Without a project and an owner, the row falls to 'lin' as a private workflow.
    putWorkflow(site, { id: ID.newsletter, name: '舊的電子報', graph: NEWSLETTER_GRAPH });
    putWorkflow(site, { id: ID.byHand, name: '客訴分流', graph: BY_HAND_GRAPH });
  },
};

/** Earlier runs of these workflows. They are real runs, so this seed takes longer than `workflowSeed`. */
export const workflowRunsSeed: Seed = {
  needs: ['workflow'],
  async plant(site) {
    const { settings } = site;
    // Kept so that the site gets its own pace back once the runs are over.
    const { pace } = settings;
    // Nobody watches these runs.
    settings.pace = 0;
    // The runs go from the oldest to the newest, one at a time, so their rows are also added in
    // the order of their dates.
    await runInThePast(site, ID.newBooks, 3000);
    await runInThePast(site, ID.newsletter, 2000);
    // The changed graph is handed to this run alone, and the stored workflow keeps its mail
    // account. At 1500 minutes ago, the run lies one hour before the next one, at 1440.
    await runInThePast(site, ID.orders, 1500, withoutAccount(ORDERS_GRAPH));
    await runInThePast(site, ID.orders, 1440);
    await runInThePast(site, ID.byHand, 200);
    await runInThePast(site, ID.orders, 60);
    settings.pace = pace;
  },
};

export function putWorkflow(site: Site, row: Pick<WorkflowRow, 'id' | 'name'> & Partial<WorkflowRow>): void {
  const { ownerId = 'lin', projectId = null } = row;
  // The defaults stand before `...row`, so the row can override them. `ownerId` and `projectId`
  // come after it, because a key that is present but undefined would otherwise wipe out their
  // defaults.
  site.tables.workflows.put({ isActive: false, deletedAt: null, ...row, ownerId, projectId });
  // The starting rights follow from the owner and the project, so they get the same resolved
  // values as the row.
  workflowRights.lists.set(site, row.id, workflowRights.lists.starting(site, { ownerId, projectId }));
  workflowHistory.begin(site, row.id, site.ago(9000));
}

/** The graph before somebody chose the account from which it sends its mails. */
const withoutAccount = (graph: WorkflowGraph): WorkflowGraph => ({
  ...graph,
  nodes: graph.nodes.map((node) =>
    node.type === 'sendMail' ? { ...node, parameters: { ...node.parameters, account: null } } : node,
  ),
});

/** Really runs the workflow, and then moves the times of the run into the past. */
async function runInThePast(
  site: Site,
  workflowId: string,
  minutesAgo: number,
  graph = site.tables.workflows.get(workflowId)!.graph!,
): Promise<void> {
  const { tables, services } = site;
  const { ownerId } = tables.workflows.get(workflowId)!;
  const { id } = services.workflowRuns.start({
    workflowId,
    personId: ownerId,
    graph,
    node: graph.nodes[0]!,
    mode: 'manual',
  });
  // The times can be moved only after the end: before it, `finishedAt` is not settled and the run
  // could still write to its rows.
  await services.workflowRuns.ended(id);
  // A time that is null stays null. With `minutesAgo` at 60, 12:00 becomes 11:00.
  const at = (time: string | null) => time && new Date(Date.parse(time) - minutesAgo * 60_000).toISOString();
  const { createdAt, finishedAt } = tables.workflowRuns.get(id)!;
  tables.workflowRuns.patch(id, { createdAt: at(createdAt)!, finishedAt: at(finishedAt) });
  // The turns move by the same distance as their run, so they stay inside it and keep their
  // durations.
  for (const turn of tables.workflowRunTurns.where({ runId: id }))
    tables.workflowRunTurns.patch(turn.id, {
      startedAt: at(turn.startedAt)!,
      finishedAt: at(turn.finishedAt),
    });
}
