import * as v from 'valibot';
import { endpoint } from '../http/endpoint';

const WORKFLOW_PATH = '/workflow/api/workflows/:id';

export const workflowEndpoints = {
  switchActive: endpoint({
    method: 'PUT',
    path: `${WORKFLOW_PATH}/active`,
    body: v.object({ is_active: v.boolean() }),
    answer: v.object({ data: v.object({ id: v.string(), name: v.string(), is_active: v.boolean() }) }),
  }),
  /** Moves the workflow to the trash. */
  remove: endpoint({ method: 'DELETE', path: WORKFLOW_PATH, answer: 'none' }),
};
