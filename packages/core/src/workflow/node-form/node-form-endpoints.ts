import * as v from 'valibot';
import { customTableFieldShape } from '../../custom-table/field/custom-table-field';
import { pickEndpoints } from '../../custom-table/field-input/pick-endpoints';
import { endpoint, idAsText, orAbsent, rowsOf } from '../../http/endpoint';
import { isPlainRecord } from '../../value/is-plain-record';
import { ONE_WORKFLOW, WORKFLOW_API } from '../workflow-endpoints';

/** Data that travels as it stands. */
const values = v.custom<Readonly<Record<string, unknown>>>(isPlainRecord, 'Expected a map');

const credentialShape = v.object({ id: idAsText, name: v.string(), type: v.fallback(v.string(), '') });
export type WorkflowCredential = v.InferOutput<typeof credentialShape>;

const credentials = v.object({ data: rowsOf(credentialShape) });

/** Which field asks, with the values on which its choices rest. */
const askingField = v.object({ node_type: v.string(), field: v.string(), parameters: values });

/** What the form of a node asks about the workflow that is open. */
export const nodeFormEndpoints = {
  /** The credentials that the workflow may use. */
  credentials: endpoint({ method: 'GET', path: `${ONE_WORKFLOW}/credentials`, answer: credentials }),
  /** The credentials that a new private workflow of the person could use. */
  newWorkflowCredentials: endpoint({
    method: 'GET',
    path: `${WORKFLOW_API}/new-workflow-credentials`,
    answer: credentials,
  }),

  fieldOptions: endpoint({
    method: 'POST',
    path: `${ONE_WORKFLOW}/field-options`,
    body: askingField,
    whenLost: 'again',
    does: 'ask',
    answer: v.object({
      data: rowsOf(v.object({ value: v.union([v.string(), v.number()]), label: v.string() })),
    }),
  }),
  fieldColumns: endpoint({
    method: 'POST',
    path: `${ONE_WORKFLOW}/field-columns`,
    body: askingField,
    whenLost: 'again',
    does: 'ask',
    answer: v.object({ data: rowsOf(customTableFieldShape) }),
  }),
  /** The table lets the workflow in, and perhaps not the person who edits it. */
  tablePeople: endpoint({
    ...pickEndpoints.tablePeople,
    path: `${ONE_WORKFLOW}/tables/:table/people`,
  }),

  /** How many AI Agents use the tool that a node offers them. */
  aiToolUsage: endpoint({
    method: 'GET',
    path: `${ONE_WORKFLOW}/ai-tool-usage`,
    query: v.object({ node_id: v.string() }),
    answer: v.object({ data: v.object({ count: v.number() }) }),
  }),

  /** The items that reach a node, with the pins of the canvas, saved or not. */
  nodeInput: endpoint({
    method: 'POST',
    path: `${ONE_WORKFLOW}/node-input`,
    body: v.object({ node_name: v.string(), pin_data: values }),
    whenLost: 'again',
    isLong: true,
    does: 'ask',
    answer: v.object({
      data: v.object({ items: rowsOf(v.unknown()), files: v.fallback(rowsOf(v.unknown()), []) }),
    }),
  }),
  /** Works out the values of a node's fields. It never runs the node. */
  nodePreview: endpoint({
    method: 'POST',
    path: `${ONE_WORKFLOW}/node-preview`,
    body: v.object({
      node_name: v.string(),
      fields: values,
      /** What Expressions read as `$json`. */
      item: v.unknown(),
      /** What they read as `$binary`. */
      binary: orAbsent(v.unknown()),
      node_type: orAbsent(v.string()),
      /** The pins of the other nodes. */
      pin_data: orAbsent(values),
    }),
    whenLost: 'again',
    isLong: true,
    does: 'ask',
    answer: v.object({
      data: v.object({
        /** Each value in the shape in which it was sent, with every Expression worked out. */
        values: v.fallback(values, {}),
        /** Why a field cannot be worked out, by its key. */
        errors: v.fallback(v.record(v.string(), v.string()), {}),
      }),
    }),
  }),
};
