import { workflowEndpoints } from '@velmora/core/workflow/workflow-endpoints';
import { defineFeature, type SiteTables } from '../../kit/feature';
import { found } from '../../kit/refusal';
import { serve } from '../../kit/serve';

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
  /** Set while it is in the trash. */
  deletedAt: string | null;
}

export default defineFeature({
  routes: [
    serve(workflowEndpoints.switchActive, ({ person, params, body }, { tables }) => {
      const { id, name } = ownWorkflow(tables, person.id, params.id);
      tables.workflows.patch(id, { isActive: body.is_active });
      return { data: { id, name, is_active: body.is_active } };
    }),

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
