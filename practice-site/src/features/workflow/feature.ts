/*
 * Joins the parts of the workflow feature into one definition for the site: routes, a channel per
 * run, seeds, the workflowRuns service and the work done at start. The declarations merge the row
 * and service types into the kit, so code reaches them through site.tables and site.services. The
 * start step also uses the services agent and projectThings, which are not created here and must
 * exist by then.
 */
import { channelOf } from '@velmora/core/workflow/run/run-channel';
import { defineFeature } from '../../kit/feature';
import { nodeFormRoutes } from './node-form/node-form-routes';
import { previewRoutes } from './node-form/preview-routes';
import { deleteOldRuns, type RunFileRow } from './runs/run-files';
import { runRoutes } from './runs/run-routes';
import type { RunTurnRow, WorkflowRunRow } from './runs/run-rows';
import { createWorkflowRuns, type WorkflowRuns } from './runs/workflow-runs';
import { workflowRunsSeed, workflowSeed } from './seed/workflow-seed';
import { limitOf, type ProjectWorkflowSettingsRow, type RefusedRunRow } from './settings/project-settings';
import { settingsRoutes } from './settings/settings-routes';
import { shopRoutes } from './shop-routes';
import { formRoutes, type ListeningFormRow } from './triggers/form-routes';
import { runSchedules, type WorkflowScheduleRow } from './triggers/schedules';
import { toolOrder } from './triggers/tool-order';
import { webhookRoutes } from './triggers/webhook-routes';
import { workflowHistory, workflowRights } from './workflow-kind';
import type { WorkflowRow } from './workflow-rows';
import { workflowRoutes } from './workflow-routes';

declare module '../../kit/feature' {
  interface SiteRows {
    workflows: WorkflowRow;
    workflowRuns: WorkflowRunRow;
    workflowRunTurns: RunTurnRow;
    projectWorkflowSettings: ProjectWorkflowSettingsRow;
    refusedRuns: RefusedRunRow;
    workflowRunFiles: RunFileRow;
    listeningForms: ListeningFormRow;
    workflowSchedules: WorkflowScheduleRow;
  }
  interface SiteServices {
    workflowRuns: WorkflowRuns;
  }
}

export default defineFeature({
  routes: [
    ...workflowRights.routes,
    ...workflowHistory.routes,
    ...workflowRoutes,
    ...settingsRoutes,
    ...nodeFormRoutes,
    ...previewRoutes,
    ...shopRoutes,
    ...webhookRoutes,
    ...formRoutes,
    ...runRoutes,
  ],
  channels: [
    {
      name: channelOf(':runId'),
      admits(person, { runId = '' }, site) {
        // A run that is not found admits nobody. Otherwise the right to view its workflow decides,
        // not who started the run.
        const run = site.tables.workflowRuns.get(runId);
        return run !== undefined && workflowRights.may(site, person.id, run.workflowId, 'view');
      },
    },
  ],
  seeds: { workflow: workflowSeed, workflowRuns: workflowRunsSeed },
  services: { workflowRuns: createWorkflowRuns },
  start(site) {
    const { services, tables } = site;
    // Interrupted runs are failed before the schedules are set going below.
    services.workflowRuns.failInterruptedRuns();
    // The limit is looked up through the project of the workflow. If the workflow no longer
    // exists, limitOf is asked with an undefined project.
    deleteOldRuns(site, (id) => limitOf(tables, tables.workflows.get(id)?.projectId, 'keep_runs_days'));
    runSchedules(site);
    services.agent.addOrder(toolOrder);
    services.projectThings.offer(workflowRights.thingsOfProjects('工作流'));
  },
});
