import * as v from 'valibot';
import { endpoint, rowsOf } from '../http/endpoint';
import { nodeTypeShape } from './node-form/node-type-shape';
import { workflowGraphShape, workflowRecordShape } from './workflow-record';

export const WORKFLOW_API = '/workflow/api';
const ONE = `${WORKFLOW_API}/workflows/:id` as const;

const record = v.object({ data: workflowRecordShape });

/** Every change returns the whole workflow. */
export const workflowEndpoints = {
  read: endpoint({ method: 'GET', path: ONE, answer: record }),
  saveGraph: endpoint({
    method: 'PUT',
    path: `${ONE}/graph`,
    body: v.object({ graph: workflowGraphShape }),
    answer: record,
  }),
  change: endpoint({ method: 'PATCH', path: ONE, body: v.object({ name: v.string() }), answer: record }),
  switchActive: endpoint({
    method: 'PUT',
    path: `${ONE}/active`,
    body: v.object({ is_active: v.boolean() }),
    answer: record,
  }),
  /** Moves the workflow to the trash. */
  remove: endpoint({ method: 'DELETE', path: ONE, answer: 'none' }),
  nodeTypes: endpoint({
    method: 'GET',
    path: `${WORKFLOW_API}/node-types`,
    answer: v.object({ data: rowsOf(nodeTypeShape) }),
  }),
};
