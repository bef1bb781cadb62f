import * as v from 'valibot';
import { endpoint, idAsText, lenientOptional, rowsOf } from '../http/endpoint';
import { SITE_KEY_PATH } from '../platform/signed-request';

const BASE = '/api/work-folder';

/** The main process reads the site's public key without a sign-in. It is 32 bytes in base64. */
export const siteKeyEndpoint = endpoint({
  method: 'GET',
  path: SITE_KEY_PATH,
  answer: v.object({ algorithm: v.literal('ed25519'), public_key: v.string() }),
});

/** Registers this computer at the site and reports what it supports. The response has the computer's id. */
export const reportComputerEndpoint = endpoint({
  method: 'POST',
  path: `${BASE}/computers`,
  body: v.object({
    key: v.pipe(v.string(), v.nonEmpty()),
    name: v.string(),
    platform: v.string(),
    kinds: v.array(v.string()),
    abilities: v.array(v.string()),
    browser_kinds: v.array(v.string()),
  }),
  whenLost: 'again',
  does: 'set',
  /** `report_again_in` is in seconds. */
  answer: v.object({ data: v.object({ id: idAsText, report_again_in: lenientOptional(v.number()) }) }),
});

export const folderRequestEndpoints = requestEndpointsOf('folder');
export const browserRequestEndpoints = requestEndpointsOf('browser');

/** The requests for one type of signed request (for folders or for the browser). */
export type RequestEndpoints = typeof folderRequestEndpoints | typeof browserRequestEndpoints;

function requestEndpointsOf<Runner extends 'folder' | 'browser'>(runner: Runner) {
  const path = `${BASE}/${runner}-requests` as const;
  const result = v.record(v.string(), v.unknown());
  return {
    waiting: endpoint({
      method: 'GET',
      path,
      query: v.object({ computer_key: v.string() }),
      answer: v.object({ data: rowsOf(v.string()) }),
    }),
    /**
     * `data` is the `SignedRequest`. Null if the site no longer offers it. It may be asked for again after a gap of the
     * connection, because the main process carries out each request only once.
     */
    take: endpoint({
      method: 'POST',
      path: `${path}/:id/take`,
      whenLost: 'again',
      does: 'set',
      answer: v.object({ data: v.nullish(v.string(), null) }),
    }),
    /** The body is the `RequestAnswer` of the main process, unchanged. */
    answer: endpoint({
      method: 'POST',
      path: `${path}/:id/answer`,
      body: v.variant('outcome', [
        v.object({ outcome: v.literal('done'), result }),
        v.object({ outcome: v.literal('refused'), reason: v.string(), result: v.optional(result) }),
        v.object({
          outcome: v.literal('failed'),
          reason: v.optional(v.string()),
          result: v.optional(result),
        }),
      ]),
      whenLost: 'again',
      does: 'set',
      answer: 'none',
    }),
  };
}
