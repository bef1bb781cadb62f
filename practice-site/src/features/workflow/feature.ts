import { channelOf } from '@velmora/core/workflow/run/run-channel';
import { workflowEndpoints } from '@velmora/core/workflow/workflow-endpoints';
import type { WorkflowRecord } from '@velmora/core/workflow/workflow-record';
import { defineFeature } from '../../kit/feature';
import { refusal } from '../../kit/refusal';
import { serve } from '../../kit/serve';
import { NODE_TYPES } from './node-types';
import { runRoutes } from './runs/run-routes';
import type { RunPassRow, WorkflowRunRow } from './runs/run-rows';
import { createWorkflowRuns, failCutRuns, type WorkflowRuns } from './runs/workflow-runs';
import { ownWorkflow, type WorkflowRow } from './workflow-rows';

declare module '../../kit/feature' {
  interface SiteRows {
    workflows: WorkflowRow;
    workflowRuns: WorkflowRunRow;
    workflowRunPasses: RunPassRow;
  }
  interface SiteServices {
    workflowRuns: WorkflowRuns;
  }
}

export default defineFeature({
  routes: [
    ...runRoutes,

    serve(workflowEndpoints.read, ({ person, params }, { tables }) => ({
      data: recordOf(ownWorkflow(tables, person.id, params.id)),
    })),

    serve(workflowEndpoints.saveGraph, ({ person, params, body }, { tables }) => {
      const row = ownWorkflow(tables, person.id, params.id);
      return { data: recordOf(tables.workflows.put({ ...row, graph: body.graph })) };
    }),

    serve(workflowEndpoints.change, ({ person, params, body }, { tables }) => {
      const row = ownWorkflow(tables, person.id, params.id);
      const name = body.name.trim();
      if (!name) return refusal(422, '請輸入工作流的名稱。');
      return { data: recordOf(tables.workflows.put({ ...row, name })) };
    }),

    serve(workflowEndpoints.switchActive, ({ person, params, body }, { tables }) => {
      const row = ownWorkflow(tables, person.id, params.id);
      return { data: recordOf(tables.workflows.put({ ...row, isActive: body.is_active })) };
    }),

    serve(workflowEndpoints.nodeTypes, () => ({ data: [...NODE_TYPES] })),

    serve(workflowEndpoints.remove, ({ person, params }, { tables, time }) => {
      tables.workflows.patch(ownWorkflow(tables, person.id, params.id).id, { deletedAt: time() });
    }),
  ],
  channels: [
    {
      name: channelOf(':runId'),
      admits(person, { runId = '' }, { tables }) {
        const run = tables.workflowRuns.get(runId);
        return tables.workflows.get(run?.workflowId ?? '')?.ownerId === person.id;
      },
    },
  ],
  services: { workflowRuns: createWorkflowRuns },
  start(site) {
    const { services, tables } = site;
    failCutRuns(site);
    services.executors.offer('workflow', () =>
      tables.workflows
        .where({ deletedAt: null })
        .map(({ id, name, ownerId }) => ({ id, name, ownerId, projectId: null })),
    );
  },
});

const recordOf = ({ id, name, isActive, graph }: WorkflowRow): WorkflowRecord => ({
  id,
  name,
  description: null,
  is_active: isActive,
  may_edit: true,
  is_owner: true,
  may_manage_settings: false,
  graph: graph ?? null,
  settings: {},
  error_workflow_choices: [],
  project_run_limit: null,
  project: null,
  variables: {},
  webhooks: [],
  forms: [],
});
