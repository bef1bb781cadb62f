/*
 * Defines who may do what with a workflow, how its versions are kept and put back, and how its row
 * is changed. The history relies on the rights and restores a version through writeWorkflow, so a
 * restored graph gets a new version id and updates the scheduled work just like a saved one.
 */
import { randomUUID } from 'node:crypto';
import { workflowEndpoints } from '@velmora/core/workflow/workflow-endpoints';
import type { Site } from '../../kit/site';
import { defineHistory } from '../../shared/history/define-history';
import { definePermissions } from '../../shared/permission/define-permissions';
import { ownerAndPlaceIn } from '../../shared/permission/owner-and-place-in';
import { EDIT, VIEW } from '../../shared/permission/permission-kind';
import { graphOf, updateScheduledWork } from '../scheduled-work/work-graph';
import { withUsableCredentials } from './usable-credentials';
import type { WorkflowRow } from './workflow-rows';

const name = 'workflow';
const { path } = workflowEndpoints.list;

/** The right to edit a workflow includes the right to run it. */
export const workflowRights = definePermissions({
  name,
  path,
  rights: [EDIT, VIEW],
  move: 'keep',
  starting: { members: ['view'], executors: ['view'] },
  ...ownerAndPlaceIn('workflows'),
  // A deleted workflow is not found here although its row still exists, so no owner or place is
  // known for it.
  find({ tables }, id) {
    const row = tables.workflows.find({ id, deletedAt: null });
    return row && { ownerId: row.ownerId, projectId: row.projectId ?? null };
  },
});

export const workflowHistory = defineHistory({
  name,
  path,
  rights: workflowRights,
  // Whatever is returned here is what restore later receives. A field that is left out cannot be
  // put back.
  content(site, id) {
    const row = site.tables.workflows.get(id)!;
    return { name: row.name, description: row.description ?? null, graph: graphOf(site, row) ?? null };
  },
  // A version without a graph leaves the present graph as it is, because the key is then not
  // written at all. The names of nodes that lost a credential are returned, so that the person can
  // be told.
  restore(site, id, { graph, ...content }) {
    const usable = graph && withUsableCredentials(site, id, graph);
    writeWorkflow(site, id, { ...content, ...(usable && { graph: usable.graph }) });
    return { skipped: usable?.skipped ?? [] };
  },
});

/**
 * Checks no rights and records no version; both are up to the caller. Each new graph gets a new
 * graphVersion, while a change of the name alone keeps the old one. The scheduled work is updated
 * after the patch, because it needs the new row.
 */
export function writeWorkflow(site: Site, id: string, change: Partial<WorkflowRow>): WorkflowRow {
  const row = site.tables.workflows.patch(id, {
    ...(change.graph && { graphVersion: randomUUID() }),
    ...change,
  })!;
  if (change.graph) updateScheduledWork(site, row);
  return row;
}

/** Ends the request with a 404 for a person who may not see the workflow, and with a 403 for one without the right. */
export function askedWorkflow(
  site: Site,
  personId: string,
  id: string,
  right: 'view' | 'edit' | 'own',
): WorkflowRow {
  workflowRights.require(site, personId, id, right);
  return site.tables.workflows.get(id)!;
}
