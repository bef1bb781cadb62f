import type { WorkflowGraph } from '@velmora/core/workflow/graph/workflow-graph';
import { workflowEndpoints } from '@velmora/core/workflow/workflow-endpoints';
import type { WorkflowRecord } from '@velmora/core/workflow/workflow-record';
import { defineFeature, type SiteTables } from '../../kit/feature';
import { found, refusal } from '../../kit/refusal';
import { serve } from '../../kit/serve';
import { NODE_TYPES } from './node-types';

declare module '../../kit/feature' {
  interface SiteRows {
    workflows: WorkflowRow;
  }
}

export interface WorkflowRow {
  id: string;
  ownerId: string;
  name: string;
  isActive: boolean;
  /** Missing until it is first saved. */
  graph?: WorkflowGraph;
  /** Set while it is in the trash. */
  deletedAt: string | null;
}

export default defineFeature({
  routes: [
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
  start({ services, tables }) {
    services.executors.offer('workflow', () =>
      tables.workflows
        .where({ deletedAt: null })
        .map(({ id, name, ownerId }) => ({ id, name, ownerId, projectId: null })),
    );
  },
});

const ownWorkflow = (tables: SiteTables, ownerId: string, id: string) =>
  found(tables.workflows.find({ id, ownerId, deletedAt: null }), '找不到這個工作流。');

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
