import * as v from 'valibot';
import { endpoint, idAsText, lenientOptional, rowsOf } from '../http/endpoint';
import { nodeTypeShape } from './node-form/node-type-shape';
import { ownSettingsShape, workflowGraphShape, workflowRecordShape } from './workflow-record';

export const WORKFLOW_API = '/workflow/api';
const WORKFLOWS = `${WORKFLOW_API}/workflows` as const;
/** The first part of the path of all requests for a single workflow. */
export const ONE_WORKFLOW = `${WORKFLOWS}/:id` as const;

const record = { answer: v.object({ data: workflowRecordShape }), isExact: true } as const;
const namedShape = v.object({ id: idAsText, name: v.string() });

const listRowShape = v.object({
  ...namedShape.entries,
  description: v.fallback(v.nullable(v.string()), null),
  is_active: v.fallback(v.boolean(), false),
  owner: lenientOptional(v.object({ id: idAsText })),
  /** Null for a private workflow. */
  project: v.fallback(v.nullable(namedShape), null),
  /** Whether the person is a member of that project. */
  reader_is_member: v.fallback(v.boolean(), false),
});
export type WorkflowListRow = v.InferOutput<typeof listRowShape>;

/** Every change except a deletion responds with the whole workflow. */
export const workflowEndpoints = {
  /** All workflows that the person may see, and the projects of which they are a member. */
  list: endpoint({
    method: 'GET',
    path: WORKFLOWS,
    answer: v.object({ data: rowsOf(listRowShape), projects: v.fallback(rowsOf(namedShape), []) }),
  }),
  /** Creates a private workflow. An import includes its graph. */
  create: endpoint({
    method: 'POST',
    path: WORKFLOWS,
    body: v.object({ name: v.string(), graph: lenientOptional(workflowGraphShape) }),
    whenLost: 'if-missing',
    ...record,
  }),
  /** Copies the saved graph to a new private workflow, which is not active. */
  duplicate: endpoint({
    method: 'POST',
    path: `${ONE_WORKFLOW}/duplicate`,
    whenLost: 'if-missing',
    isLong: true,
    ...record,
  }),
  read: endpoint({ method: 'GET', path: ONE_WORKFLOW, ...record }),
  saveGraph: endpoint({
    method: 'PUT',
    path: `${ONE_WORKFLOW}/graph`,
    body: v.object({ graph: workflowGraphShape }),
    whenLost: 'again',
    ...record,
  }),
  change: endpoint({
    method: 'PATCH',
    path: ONE_WORKFLOW,
    body: v.object({ name: v.string() }),
    whenLost: 'again',
    ...record,
  }),
  switchActive: endpoint({
    method: 'PUT',
    path: `${ONE_WORKFLOW}/active`,
    body: v.object({ is_active: v.boolean() }),
    whenLost: 'again',
    ...record,
  }),
  /** Replaces all settings. A setting that is left out is removed. */
  saveSettings: endpoint({
    method: 'PUT',
    path: `${ONE_WORKFLOW}/settings`,
    body: ownSettingsShape,
    whenLost: 'again',
    ...record,
  }),
  /** Moves the workflow to the trash. */
  remove: endpoint({ method: 'DELETE', path: ONE_WORKFLOW, whenLost: 'again', answer: 'none' }),
  nodeTypes: endpoint({
    method: 'GET',
    path: `${WORKFLOW_API}/node-types`,
    answer: v.object({ data: rowsOf(nodeTypeShape) }),
  }),
};
