/*
 * Runs the client against prepared answers: `page` builds one whose `fetch` records each request
 * and hands out the next answer, so a test can check both what was sent and what came of the
 * response. Answers are used up in order, so their list must follow the order of the requests. The
 * test of lost connections uses the global `fetch` instead, because it needs genuine errors.
 */
import { expect, test, vi } from 'vitest';
import { renameNode } from '../workflow/graph/rename-node';
import { readWorkflow, saveWorkflowGraph } from '../workflow/workflow-requests';
import { createHttpClient, HttpError, type HttpSendOptions } from './http-client';
import { failureOf, isAbortError, isNetworkFailure } from './request-failures';

/**
 * An answer that is needed more than once is given as a function, because the body of a `Response`
 * can be read only once.
 */
function page(answers: (Response | (() => Response))[], token: string | null = 'first') {
  const sent: { url: string; headers: Record<string, string>; init: RequestInit }[] = [];
  const tokens = {
    held: token,
    // Reads `held` at each call, so that a repeated request picks up the token that `ensure` has
    // put there meanwhile.
    token: () => tokens.held,
    ensure: vi.fn(async (options?: { refusedToken?: string | null }) => {
      if (options?.refusedToken) tokens.held = 'renewed';
      return tokens.held;
    }),
  };
  const fetch = async (url: unknown, init: RequestInit = {}) => {
    // `Headers` turns names into lower case, which is why the expectations below spell them that
    // way.
    sent.push({ url: String(url), headers: Object.fromEntries(new Headers(init.headers)), init });
    const next = answers.shift()!;
    return typeof next === 'function' ? next() : next;
  };
  return { sent, tokens, http: createHttpClient({ baseUrl: 'https://site', tokens, fetch }) };
}

test('after a refused token, the request is sent once more with a new one', async () => {
  const refused = () => Response.json({ message: 'Unauthenticated.' }, { status: 401 });
  // Both tries are refused, which shows that the second 401 ends in an error and not in a third
  // request.
  const { http, sent, tokens } = page([refused, refused]);
  await expect(http.json('/rows')).rejects.toMatchObject({ status: 401, message: 'Unauthenticated.' });
  expect(sent.map(({ headers }) => headers.authorization)).toEqual(['Bearer first', 'Bearer renewed']);
  expect(tokens.ensure.mock.calls).toEqual([[], [{ refusedToken: 'first' }]]);

  // Without a token there is nothing to renew, so the only answer becomes the error at once.
  const signedOut = page([refused], null);
  await expect(signedOut.http.send('/rows')).rejects.toBeInstanceOf(HttpError);
  expect(signedOut.tokens.ensure).toHaveBeenCalledOnce();
});

test('if a header is set twice, that of the caller replaces that of the client, and that of the sign-in replaces both', async () => {
  const headersOf = async (options: HttpSendOptions, token: string | null = 'first') => {
    const { http, sent } = page([new Response()], token);
    await http.send('/rows?of=1', options);
    expect(sent[0]!.url).toBe('https://site/rows?of=1');
    return sent[0]!;
  };
  // `json: null` is a body, since only undefined counts as none: it is sent as the text "null"
  // with a JSON content type.
  const asked = { method: 'POST', json: null, headers: { Authorization: 'Mine', accept: 'text/csv' } };
  expect(await headersOf(asked)).toMatchObject({
    headers: {
      accept: 'text/csv',
      'x-requested-with': 'XMLHttpRequest',
      'content-type': 'application/json',
      authorization: 'Bearer first',
    },
    init: { method: 'POST', body: 'null' },
  });
  expect((await headersOf(asked, null)).headers.authorization).toBe('Mine');

  // Responses are kept out of the browser's cache unless the request accepts any type, as for a
  // file.
  expect((await headersOf({})).init.cache).toBe('no-store');
  expect((await headersOf({ accept: '*/*' })).init.cache).toBeUndefined();

  const form = new FormData();
  // The form wins over `json`. No content type may be set for it, because `fetch` must add its own
  // with the boundary between the parts.
  const upload = await headersOf({ json: { left: 'aside' }, formData: form, keepalive: false });
  expect(upload.init.body).toBe(form);
  expect(upload.headers['content-type']).toBeUndefined();
  // Looks for the key itself, since a value of false or undefined would also seem to be absent.
  expect('keepalive' in upload.init).toBe(false);
  expect((await headersOf({ keepalive: true })).init.keepalive).toBe(true);
});

test('a response is returned as JSON, a 204 as undefined, and a status outside 2xx as an error', async () => {
  const { http } = page([
    Response.json({ id: 1 }),
    new Response(null, { status: 204 }),
    Response.json({ errors: {} }, { status: 404 }),
    new Response('<html>', { status: 502 }),
  ]);
  expect(await http.json('/a')).toEqual({ id: 1 });
  expect(await http.json('/b')).toBeUndefined();
  const refusalOf = (path: string) => http.json(path).catch((error: unknown) => error as HttpError);
  const noMessage = (await refusalOf('/c')) as HttpError;
  // Without a `message` in the body the text is made from the status, but the parsed body is still
  // kept.
  expect([noMessage.message, noMessage.data]).toEqual(['Request failed with status 404', { errors: {} }]);
  const noJson = (await refusalOf('/d')) as HttpError;
  expect([noJson.message, noJson.data]).toEqual(['Request failed with status 502', null]);
  expect(failureOf(noJson)).toEqual({ status: 502, body: null });
  expect(failureOf(new Error('a fault'))).toBeNull();
});

test('vertical tabs, which office programs write, are read as line breaks', async () => {
  // These values must come through unchanged. In JSON the path is written with two backslashes
  // before "u000b"; the client takes them as one pair, so the rest is not mistaken for an escaped
  // vertical tab.
  const others = {
    path: 'C:\\u000b',
    windows: '一\r\n二',
    deep: JSON.parse('['.repeat(900) + ']'.repeat(900)) as unknown,
  };
  const { http } = page([Response.json({ title: '王小姐\v台北店', ...others })]);
  expect(await http.json('/row')).toEqual({ title: '王小姐\n台北店', ...others });
});

test('a lost connection, a cancelled request and an error in our own code are told apart', async () => {
  // `fetch` reports a lost connection as a `TypeError`, the same class as the fault below, so the
  // class alone cannot tell them apart.
  const lost = await fetch('http://127.0.0.1:1').catch((error: unknown) => error);
  const stopped = await fetch('http://127.0.0.1:1', { signal: AbortSignal.abort() }).catch((e: unknown) => e);
  const fault = await Promise.reject(new TypeError('Cannot read properties of undefined')).catch((e) => e);
  expect([lost, stopped, fault, new HttpError(500, '')].map(isNetworkFailure)).toEqual([
    true,
    false,
    false,
    false,
  ]);
  expect([lost, stopped].map(isAbortError)).toEqual([false, true]);
});

test('a long number in a workflow is saved as it was read', async () => {
  // Written as text because an object literal would already round the number: it is odd and far
  // above 2 to the power of 53, where a double holds even numbers only.
  const graph =
    '{"nodes":[{"id":"1","name":"查書","type":"code","parameters":{"body":{"order_id":4000123412341234567}}}]}';
  const record = () => new Response(`{"data":{"id":"w","name":"w","is_active":false,"graph":${graph}}}`);
  const { http, sent } = page([record, record, record]);
  const read = await readWorkflow(http, 'w');
  const renamed = renameNode(read.graph!, '查書', '查訂單');
  await saveWorkflowGraph(http, 'w', renamed, () => true);
  // The closing brace is part of the expectation, so that neither further digits nor a quote can
  // follow the number.
  expect(sent[2]!.init.body).toContain('"order_id":4000123412341234567}');
});
