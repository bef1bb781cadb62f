import * as v from 'valibot';
import { endpoint, rowsOf } from '../http/endpoint';
import { nodeTypeShape } from './node-form/node-type-shape';
import { workflowGraphShape, workflowRecordShape } from './workflow-record';

export const WORKFLOW_API = '/workflow/api';
/** The requests about one workflow begin with it. */
export const ONE_WORKFLOW = `${WORKFLOW_API}/workflows/:id` as const;

const record = v.object({ data: workflowRecordShape });

/** Every change returns the whole workflow. */
export const workflowEndpoints = {
  read: endpoint({ method: 'GET', path: ONE_WORKFLOW, answer: record }),
  saveGraph: endpoint({
    method: 'PUT',
    path: `${ONE_WORKFLOW}/graph`,
    body: v.object({ graph: workflowGraphShape }),
    answer: record,
  }),
  change: endpoint({
    method: 'PATCH',
    path: ONE_WORKFLOW,
    body: v.object({ name: v.string() }),
    answer: record,
  }),
  switchActive: endpoint({
    method: 'PUT',
    path: `${ONE_WORKFLOW}/active`,
    body: v.object({ is_active: v.boolean() }),
    answer: record,
  }),
  /** Moves the workflow to the trash. */
  remove: endpoint({ method: 'DELETE', path: ONE_WORKFLOW, answer: 'none' }),
  nodeTypes: endpoint({
    method: 'GET',
    path: `${WORKFLOW_API}/node-types`,
    answer: v.object({ data: rowsOf(nodeTypeShape) }),
  }),
};
