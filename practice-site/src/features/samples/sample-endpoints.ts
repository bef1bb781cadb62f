/*
 * Declares the requests that samples answer, with the shapes of their bodies and answers, for the
 * site to serve and the tests to call. Reading, making, changing and syncing share one answer
 * shape, so a caller can treat the result of a write like a fresh read. The permission, history
 * and sharing endpoints are generated under the path of a single sample.
 */
import { historyEndpointsUnder } from '@velmora/core/history/history-requests';
import { endpoint } from '@velmora/core/http/endpoint';
import { permissionFieldsShape } from '@velmora/core/permission/permission-answer';
import { permissionEndpointsUnder } from '@velmora/core/permission/permission-requests';
import { shareEndpointsUnder } from '@velmora/core/sharing/share-endpoints';
import {
  sharedTemplateCardShape,
  templateNumbersShape,
  templateSourceShape,
} from '@velmora/core/template/template-records';
import * as v from 'valibot';

export const SAMPLES_PATH = '/practice/api/samples';
/**
 * `as const` keeps the literal type `/practice/api/samples/:id`, where a template string would
 * otherwise widen to `string`.
 */
const ONE = `${SAMPLES_PATH}/:id` as const;

/**
 * The nullable fields must still be present: null passes the check, a missing key does not.
 */
const sample = v.object({
  id: v.string(),
  name: v.string(),
  text: v.string(),
  can_edit: v.boolean(),
  permissions: v.nullable(v.string()),
  template_source: v.nullable(templateSourceShape),
  template_numbers: v.nullable(templateNumbersShape),
});
/**
 * Derived from the schema, so a field added there also becomes required in what the server's
 * `answerOf` returns.
 */
export type Sample = v.InferOutput<typeof sample>;

/** A real kind declares its endpoints in `core`. These are here because only tests ask for samples. */
export const sampleEndpoints = {
  read: endpoint({ method: 'GET', path: ONE, answer: sample }),
  make: endpoint({
    method: 'POST',
    path: SAMPLES_PATH,
    body: v.object({
      name: v.string(),
      template_id: v.optional(v.string()),
      ...permissionFieldsShape.entries,
    }),
    whenLost: 'again',
    does: 'set',
    answer: sample,
  }),
  change: endpoint({
    method: 'PATCH',
    path: ONE,
    body: v.object({
      text: v.optional(v.string()),
      shared_as_template: v.optional(v.boolean()),
      ...permissionFieldsShape.entries,
    }),
    whenLost: 'again',
    answer: sample,
  }),
  cards: endpoint({
    method: 'GET',
    path: `${SAMPLES_PATH}/templates`,
    answer: v.object({ data: v.array(sharedTemplateCardShape) }),
  }),
  sync: endpoint({
    method: 'POST',
    path: `${ONE}/template-sync`,
    whenLost: 'again',
    does: 'set',
    answer: sample,
  }),
  permissions: permissionEndpointsUnder(ONE),
  history: historyEndpointsUnder(ONE),
  sharing: shareEndpointsUnder(ONE),
};
