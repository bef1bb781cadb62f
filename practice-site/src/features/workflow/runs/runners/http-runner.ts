/*
 * Sends an HTTP request for each item of the node, one after another, and gathers the answers in a
 * single output. `ask` first resolves and checks the address, then builds the headers, sends the
 * request and reads the response with limits on time and size. A failure at one item ends the
 * runner, so the answers collected before it are not returned.
 */
import { isPlainRecord } from '@velmora/core/value/is-plain-record';
import { cellText } from '@velmora/core/workflow/node-form/cell-text';
import { switchIsOn, wholeNumberIn } from '@velmora/core/workflow/node-form/field-values';
import { workedOutPairs } from '@velmora/core/workflow/node-form/rows/key-value-rows';
import { HEADERS } from '../../node-types/action-types';
import { usableCredential } from '../../usable-credentials';
import { SHOP_PATH } from '../../shop-routes';
import { WEBHOOK_PATH } from '../../triggers/trigger-addresses';
import { NodeFailure, type NodeRunner, type NodeWork, type Values } from '../node-work';

const LONGEST_WAIT_MS = 60_000;
const MOST_BYTES = 5 * 1024 * 1024;

/** Sends one request for each item. */
export const httpRequest: NodeRunner = async (work) => {
  // The `from` of each answer relies on the worked-out values having the same order as
  // `work.items`.
  const answers = [];
  for (const [at, values] of (await work.workedOut()).entries())
    answers.push({ json: await ask(work, values), from: work.items[at] });
  return [answers];
};

async function ask({ site, workflow, parameters }: NodeWork, values: Values): Promise<unknown> {
  const options = isPlainRecord(values.options) ? values.options : {};
  const method = cellText(values.method);
  const headers = new Headers({ accept: 'application/json' });
  const credential = usableCredential(site, workflow.id, values.credential);
  const address = addressWithin(site.address, cellText(values.url).trim());
  // A workflow could read a credential that is sent to its webhook.
  if (credential && !isUnder(SHOP_PATH, address)) throw new NodeFailure(`憑證只能送到 ${SHOP_PATH}。`);
  try {
    for (const { name, value } of workedOutPairs(parameters.headers, values.headers, HEADERS))
      if (name) headers.set(name, cellText(value));
    // Set after the headers of the form, so the credential replaces a typed header of the same
    // name.
    if (credential?.data.name) headers.set(credential.data.name, credential.data.value ?? '');
  } catch {
    throw new NodeFailure('標頭裡有不能用的字。');
  }
  const sendsBody = method === 'POST' && (values.body ?? null) !== null;
  if (sendsBody) headers.set('content-type', 'application/json');

  // Without a usable number the limit is 10 seconds, and 90000 is cut to 60000. The next line
  // raises 0 or less to 1, because `AbortSignal.timeout` throws for a negative number.
  const limit = Math.min(wholeNumberIn(options.timeout) ?? 10_000, LONGEST_WAIT_MS);
  const signal = AbortSignal.any([AbortSignal.timeout(Math.max(limit, 1)), site.closing]);
  try {
    const response = await fetch(address, {
      method,
      headers,
      signal,
      // A redirect could lead to another place.
      redirect: 'manual',
      ...(sendsBody && { body: cellText(values.body) }),
    });
    const text = await textOf(response);
    // A redirect that is not followed is not `ok` either, so it fails here or, with `neverError`,
    // returns its status and body.
    if (!response.ok && !switchIsOn(options.neverError))
      throw new NodeFailure(`對方拒絕了（${response.status}）：${text.slice(0, 200)}`);
    return response.ok ? jsonOrText(text) : { status: response.status, body: jsonOrText(text) };
  } catch (error) {
    // The error of a closing site passes through unchanged. After this line, an aborted signal can
    // only mean the timeout.
    if (error instanceof NodeFailure || site.closing.aborted) throw error;
    throw new NodeFailure(signal.aborted ? '等太久了，對方沒有回應。' : '連不上這個網址。');
  }
}

/**
 * A workflow may come from anywhere, and this site runs on a person's computer, where anybody can sign in without a
 * password. So a workflow reaches the shop's list and the site's own webhooks, and nothing else.
 */
function addressWithin(siteAddress: string, typed: string): URL {
  const url = URL.canParse(typed, siteAddress) ? new URL(typed, siteAddress) : null;
  const isOpen = url && [SHOP_PATH, WEBHOOK_PATH].some((path) => isUnder(path, url));
  // Text that cannot be parsed gives null and is refused here too, since undefined differs from
  // every origin.
  if (url?.origin !== new URL(siteAddress).origin || !isOpen)
    throw new NodeFailure(`練習用的網站只能連到自己的 ${SHOP_PATH} 和 ${WEBHOOK_PATH}。`);
  return url;
}

/**
 * The added slash makes `/a` match `/a/b`, but neither `/ab` nor `/a` itself.
 */
const isUnder = (path: string, { pathname }: URL) => pathname.startsWith(`${path}/`);

async function textOf(response: Response): Promise<string> {
  const chunks: Uint8Array[] = [];
  let size = 0;
  for await (const chunk of response.body ?? []) {
    size += (chunk as Uint8Array).length;
    if (size > MOST_BYTES) throw new NodeFailure('對方的回應太大了，最多 5 MB。');
    chunks.push(chunk as Uint8Array);
  }
  // The chunks are joined before decoding, because a character of several bytes may be split
  // between two of them.
  return Buffer.concat(chunks).toString();
}

/**
 * An empty response is not valid JSON, so it becomes `{ text: '' }`.
 */
function jsonOrText(text: string): unknown {
  try {
    return JSON.parse(text) as unknown;
  } catch {
    return { text };
  }
}
