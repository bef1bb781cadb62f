/*
 * Turns stored workflow rows into the answers that the client reads: short rows for the list and a
 * full record for one workflow. Both are made for one person, so the same row can give different
 * answers to different readers. The record also gathers what lies outside the row, such as the run
 * limit of the project, the variables and the addresses of the triggers.
 */
import { byName } from '@velmora/core/ai-agent/settings/lists/list-rows';
import type { WorkflowListRow } from '@velmora/core/workflow/workflow-endpoints';
import type { WorkflowRecord } from '@velmora/core/workflow/workflow-record';
import { WORKFLOW_KIND } from '@velmora/core/permission/grantee-kinds';
import type { Site } from '../../kit/site';
import { placeFieldsOf } from '../../shared/permission/places';
import { graphOf } from '../scheduled-work/work-graph';
import { variablesOf } from '../variables/feature';
import { limitOf, mayManageSettings } from './settings/project-settings';
import { formsOf, webhooksOf } from './triggers/trigger-addresses';
import { workflowRights } from './workflow-kind';
import type { WorkflowRow } from './workflow-rows';

export function workflowListOf(site: Site, personId: string): WorkflowListRow[] {
  // Rows that the person may not view are dropped before anything is built from them, so even
  // their names stay hidden.
  return site.tables.workflows
    .all()
    .filter(({ id }) => workflowRights.may(site, personId, id, 'view'))
    .map((row) => {
      // The defaults turn columns that a row lacks into null, since the answer names a missing
      // project or description explicitly.
      const { id, name, description = null, isActive, ownerId, projectId = null } = row;
      const { project, reader_is_member } = placeFieldsOf(site, personId, { ownerId, projectId });
      return {
        id,
        name,
        description,
        is_active: isActive,
        owner: { id: ownerId },
        project,
        reader_is_member,
      };
    })
    .sort(byName);
}

/**
 * Refuses nobody: the caller must have checked that the person may view the row. The person
 * decides only may_edit, may_manage_settings and permissions. The webhooks and forms are worked
 * out from the graph at each call, so they follow a changed path without being stored.
 */
export function workflowRecordOf(site: Site, personId: string, row: WorkflowRow): WorkflowRecord {
  const { id, name, description = null, isActive, settings = {}, projectId = null } = row;
  return {
    id,
    name,
    description,
    is_active: isActive,
    may_edit: workflowRights.may(site, personId, id, 'edit'),
    owner: { id: row.ownerId },
    may_manage_settings: projectId !== null && mayManageSettings(site.tables, personId, projectId),
    graph: graphOf(site, row) ?? null,
    settings,
    error_workflow_choices: errorWorkflowChoices(site, row),
    project_run_limit: limitOf(site.tables, projectId, 'run_timeout_seconds'),
    project: projectId === null ? null : { id: projectId },
    variables: variablesOf(site, { ownerId: row.ownerId, projectId }),
    permissions: workflowRights.addressFor(site, personId, id) ?? undefined,
    webhooks: webhooksOf(site, row),
    forms: formsOf(site, row),
  };
}

/** The workflows that can be chosen to run after this one has failed: all that are open to it according to their 權限. */
export const errorWorkflowChoices = (site: Site, { id: ownId }: Pick<WorkflowRow, 'id'>) =>
  site.tables.workflows
    .all()
    .filter(
      ({ id }) => id !== ownId && workflowRights.may(site, { kind: WORKFLOW_KIND, id: ownId }, id, 'view'),
    )
    .map(({ id, name }) => ({ value: id, label: name }));
