import { workflowEndpoints } from '@velmora/core/workflow/workflow-endpoints';
import type { Site } from '../../kit/site';
import { defineHistory } from '../../shared/history/define-history';
import { definePermissions } from '../../shared/permission/define-permissions';
import { EDIT, VIEW } from '../../shared/permission/permission-kind';
import { withUsableCredentials } from './usable-credentials';
import type { WorkflowRow } from './workflow-rows';

const name = 'workflow';
const { path } = workflowEndpoints.list;

/** Whoever may edit a workflow may run it too. */
export const workflowRights = definePermissions({
  name,
  path,
  words: [EDIT, VIEW],
  move: 'replace',
  starting: { members: ['view'], executors: ['view'] },
  find({ tables }, id) {
    const row = tables.workflows.find({ id, deletedAt: null });
    return row && { ownerId: row.ownerId, projectId: row.projectId ?? null };
  },
  write: ({ tables }, id, belonging) => tables.workflows.patch(id, belonging),
});

export const workflowHistory = defineHistory({
  name,
  path,
  rights: workflowRights,
  content({ tables }, id) {
    const { name: title, description, graph } = tables.workflows.get(id)!;
    return { name: title, description: description ?? null, graph: graph ?? null };
  },
  restore(site, id, { graph, ...content }) {
    const usable = graph && withUsableCredentials(site, id, graph);
    site.tables.workflows.patch(id, { ...content, ...(usable && { graph: usable.graph }) });
    return { skipped: usable?.skipped ?? [] };
  },
});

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
