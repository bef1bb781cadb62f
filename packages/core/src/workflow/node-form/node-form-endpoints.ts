import * as v from 'valibot';
import { customTableFieldShape } from '../../custom-table/field/custom-table-field';
import { pickEndpoints } from '../../custom-table/field-input/pick-endpoints';
import { endpoint, idAsText, lenientOptional, rowsOf } from '../../http/endpoint';
import { isPlainRecord } from '../../value/is-plain-record';
import { ONE_WORKFLOW, WORKFLOW_API } from '../workflow-endpoints';

/** An object that is sent without changes. */
const values = v.custom<Readonly<Record<string, unknown>>>(isPlainRecord, 'Expected a map');

const credentialShape = v.object({ id: idAsText, name: v.string(), type: v.fallback(v.string(), '') });
export type WorkflowCredential = v.InferOutput<typeof credentialShape>;

const credentialsShape = v.object({ data: rowsOf(credentialShape) });

/** The field for which options are read, with the values on which they depend. */
const askingFieldShape = v.object({ node_type: v.string(), field: v.string(), parameters: values });

/** The requests of a node's form. */
export const nodeFormEndpoints = {
  /** The credentials that the workflow may use. */
  credentials: endpoint({ method: 'GET', path: `${ONE_WORKFLOW}/credentials`, answer: credentialsShape }),
  /** The credentials that a new private workflow of the person could use. */
  newWorkflowCredentials: endpoint({
    method: 'GET',
    path: `${WORKFLOW_API}/new-workflow-credentials`,
    answer: credentialsShape,
  }),

  fieldOptions: endpoint({
    method: 'POST',
    path: `${ONE_WORKFLOW}/field-options`,
    body: askingFieldShape,
    whenLost: 'again',
    does: 'ask',
    answer: v.object({
      data: rowsOf(v.object({ value: v.union([v.string(), v.number()]), label: v.string() })),
    }),
  }),
  fieldColumns: endpoint({
    method: 'POST',
    path: `${ONE_WORKFLOW}/field-columns`,
    body: askingFieldShape,
    whenLost: 'again',
    does: 'ask',
    answer: v.object({ data: rowsOf(customTableFieldShape) }),
  }),
  /**
   * Searches people of a table. The workflow may have access to it even if the person who edits the workflow does not.
   */
  tablePeople: endpoint({
    ...pickEndpoints.tablePeople,
    path: `${ONE_WORKFLOW}/tables/:table/people`,
  }),

  /** The number of AI Agents that may use the tool that this node provides. */
  aiToolUsage: endpoint({
    method: 'GET',
    path: `${ONE_WORKFLOW}/ai-tool-usage`,
    query: v.object({ node_id: v.string() }),
    answer: v.object({ data: v.object({ count: v.number() }) }),
  }),

  /** Reads the items that reach a node. The request contains the pinned data, including unsaved changes. */
  nodeInput: endpoint({
    method: 'POST',
    path: `${ONE_WORKFLOW}/node-input`,
    body: v.object({ node_name: v.string(), pin_data: values }),
    whenLost: 'again',
    isLong: true,
    does: 'ask',
    isExact: true,
    answer: v.object({
      data: v.object({ items: rowsOf(v.unknown()), files: v.fallback(rowsOf(v.unknown()), []) }),
    }),
  }),
  /** Calculates the expressions in a node's fields without running the node. */
  nodePreview: endpoint({
    method: 'POST',
    path: `${ONE_WORKFLOW}/node-preview`,
    body: v.object({
      node_name: v.string(),
      fields: values,
      /** The value of `$json` in expressions. */
      item: v.unknown(),
      /** The value of `$binary` in expressions. */
      binary: lenientOptional(v.unknown()),
      node_type: lenientOptional(v.string()),
      /** The pinned data of the other nodes. */
      pin_data: lenientOptional(values),
    }),
    whenLost: 'again',
    isLong: true,
    does: 'ask',
    isExact: true,
    answer: v.object({
      data: v.object({
        /** The values in the same structure as in the request, with the results of all expressions. */
        values: v.fallback(values, {}),
        /** By the key of a field, why its expression cannot be calculated. */
        errors: v.fallback(v.record(v.string(), v.string()), {}),
      }),
    }),
  }),
};
