/*
 * Serves the endpoints with which a person lists, creates, copies, reads, changes and deletes
 * workflows. A route for an existing workflow first passes askedWorkflow, which ends the request
 * if the right is missing. All edits go through changed, which records a version, and all new rows
 * through makeWorkflow, which starts them private and switched off. Except for the list, the node
 * types and the deletion, each route answers with a full record.
 */
import { PRIVATE_PLACE } from '@velmora/core/permission/permission-answer';
import { workflowEndpoints } from '@velmora/core/workflow/workflow-endpoints';
import { refusal } from '../../kit/refusal';
import { serve } from '../../kit/serve';
import type { Site } from '../../kit/site';
import { projectsOf } from '../../shared/permission/places';
import { graphOf } from '../scheduled-work/work-graph';
import { requireBounded } from './graph-from-client';
import { NODE_TYPES } from './node-types/node-types';
import { workflowListOf, workflowRecordOf } from './workflow-answers';
import { requireSchedules } from './triggers/schedules';
import { askedWorkflow, workflowHistory, workflowRights, writeWorkflow } from './workflow-kind';
import type { WorkflowRow } from './workflow-rows';

const LONGEST_NAME = 100;

export const workflowRoutes = [
  serve(workflowEndpoints.list, ({ person }, site) => ({
    data: workflowListOf(site, person.id),
    projects: projectsOf(site, person.id),
  })),

  serve(workflowEndpoints.create, ({ person, body: { name, graph } }, site) => {
    const made = makeWorkflow(site, person.id, {
      name: checkedName(name),
      ...(graph && { graph: requireBounded(graph) }),
    });
    return { data: workflowRecordOf(site, person.id, made) };
  }),

  serve(workflowEndpoints.duplicate, ({ person, params }, site) => {
    // Viewing is enough for a copy, since the original stays untouched and the copy belongs to the
    // person who asked.
    const copied = askedWorkflow(site, person.id, params.id, 'view');
    const { name, description, settings } = copied;
    // The ending has 4 characters, so at most 96 of the old name are kept. A copy of a name with
    // 100 characters thus stays within the limit, although checkedName is not called here.
    const made = makeWorkflow(site, person.id, {
      name: `${name.slice(0, LONGEST_NAME - COPY.length)}${COPY}`,
      description,
      graph: graphOf(site, copied),
      settings,
    });
    return { data: workflowRecordOf(site, person.id, made) };
  }),

  serve(workflowEndpoints.read, ({ person, params }, site) => ({
    data: workflowRecordOf(site, person.id, askedWorkflow(site, person.id, params.id, 'view')),
  })),

  serve(workflowEndpoints.saveGraph, ({ person, params, body }, site) =>
    changed(site, person.id, params.id, { graph: requireBounded(body.graph) }),
  ),

  serve(workflowEndpoints.change, ({ person, params, body }, site) =>
    changed(site, person.id, params.id, { name: checkedName(body.name) }),
  ),

  serve(workflowEndpoints.switchActive, ({ person, params, body }, site) =>
    changed(site, person.id, params.id, { isActive: body.is_active }),
  ),

  serve(workflowEndpoints.nodeTypes, () => ({ data: [...NODE_TYPES] })),

  serve(workflowEndpoints.remove, ({ person, params }, site) => {
    // Only the owner's right suffices. The row stays in the table with a time of deletion, and
    // workflowRights no longer finds it.
    const { id } = askedWorkflow(site, person.id, params.id, 'own');
    site.tables.workflows.patch(id, { deletedAt: site.time() });
  }),
];

/**
 * May stand below the routes that use it, because they read it only when a request arrives.
 */
const COPY = '（複本）';

/**
 * The right is checked before anything is written. The write happens inside track, so that the
 * history can record it as a version by this person. The schedules are checked on the written row,
 * because switching on sends no graph and the stored one has to be judged. Renaming or switching
 * off skips this check, so a workflow with a wrong schedule can still be switched off.
 */
function changed(site: Site, personId: string, id: string, change: Partial<WorkflowRow>) {
  askedWorkflow(site, personId, id, 'edit');
  const row = workflowHistory.track(site, id, { personId }, () => writeWorkflow(site, id, change));
  if (change.graph || change.isActive) requireSchedules(row);
  return { data: workflowRecordOf(site, personId, row) };
}

/**
 * The owner and the place come last in the row, so the given fields cannot replace them.
 */
const makeWorkflow = (
  site: Site,
  personId: string,
  fields: Pick<WorkflowRow, 'name' | 'description' | 'graph' | 'settings'>,
): WorkflowRow =>
  workflowRights.create(site, personId, { place: PRIVATE_PLACE }, (belonging) =>
    site.tables.workflows.add({ ...fields, isActive: false, deletedAt: null, ...belonging }),
  );

/**
 * Returns the trimmed name, and the limit counts only what is left after trimming. A name of
 * nothing but blanks is refused as empty.
 */
function checkedName(given: string): string {
  const name = given.trim();
  if (!name) throw refusal(422, '請輸入工作流的名稱。');
  if (name.length > LONGEST_NAME) throw refusal(422, `工作流的名稱最多 ${LONGEST_NAME} 個字。`);
  return name;
}
