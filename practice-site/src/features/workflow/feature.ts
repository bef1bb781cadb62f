import { channelOf } from '@velmora/core/workflow/run/run-channel';
import { defineFeature } from '../../kit/feature';
import { nodeFormRoutes } from './node-form/node-form-routes';
import { runRoutes } from './runs/run-routes';
import type { RunPassRow, WorkflowRunRow } from './runs/run-rows';
import { createWorkflowRuns, failCutRuns, type WorkflowRuns } from './runs/workflow-runs';
import { workflowRunsSeed, workflowSeed } from './seed/workflow-seed';
import type { ProjectWorkflowSettingsRow, RefusedRunRow } from './settings/project-settings';
import { settingsRoutes } from './settings/settings-routes';
import { workflowHistory, workflowRights } from './workflow-kind';
import type { WorkflowRow } from './workflow-rows';
import { workflowRoutes } from './workflow-routes';

declare module '../../kit/feature' {
  interface SiteRows {
    workflows: WorkflowRow;
    workflowRuns: WorkflowRunRow;
    workflowRunPasses: RunPassRow;
    projectWorkflowSettings: ProjectWorkflowSettingsRow;
    refusedRuns: RefusedRunRow;
  }
  interface SiteSeeds {
    workflow: true;
    workflowRuns: true;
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
    ...runRoutes,
  ],
  channels: [
    {
      name: channelOf(':runId'),
      admits(person, { runId = '' }, site) {
        const run = site.tables.workflowRuns.get(runId);
        return run !== undefined && workflowRights.may(site, person.id, run.workflowId, 'view');
      },
    },
  ],
  seeds: { workflow: workflowSeed, workflowRuns: workflowRunsSeed },
  services: { workflowRuns: createWorkflowRuns },
  start(site) {
    const { services, tables } = site;
    failCutRuns(site);
    services.executors.offer('workflow', () =>
      tables.workflows
        .where({ deletedAt: null })
        .map(({ id, name, ownerId, projectId = null }) => ({ id, name, ownerId, projectId })),
    );
  },
});
