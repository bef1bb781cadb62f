/*
 * Answers the calls of other programs to webhook triggers and to runs that wait for a webhook. A
 * call to a live or test address passes the checks in answerCall, starts a run and gets either a
 * short message at once or the output of the last node. A call to a resume address starts nothing
 * but hands its content to the waiting run. Both ways build that content with callOf, which leaves
 * out the headers with credentials.
 */
import { textOf } from '@velmora/core/workflow/node-form/held-values';
import { refusal, type Refusal } from '../../../kit/refusal';
import { openRoute, type SiteRequest } from '../../../kit/serve';
import type { Site } from '../../../kit/site';
import { requireShallow } from '../graph-from-client';
import { WEBHOOK_TRIGGER } from '../node-types/trigger-types';
import { startByItself } from '../runs/start-by-itself';
import { outputsOfTurn } from '../runs/stored-outputs';
import { RESUME_PATHS, triggerAt, triggerValues, WEBHOOK_PATH, WEBHOOK_TEST_PATH } from './trigger-addresses';

/**
 * Every address is opened for both methods, so a call with the wrong one reaches answerCall and
 * gets a 405 that names the right one.
 */
const METHODS = ['GET', 'POST'] as const;
const SECRET_HEADER = 'x-webhook-secret';
/** Headers that hold credentials. They must not end up in the items of a run. */
const PRIVATE_HEADERS = ['authorization', 'cookie', SECRET_HEADER];

/** Other programs call these without a sign-in. The live address answers only while the workflow is switched on. */
export const webhookRoutes = METHODS.flatMap((method) => [
  openRoute(method, `${WEBHOOK_PATH}/:id/:path`, (request, site) => answerCall(site, method, request, false)),
  openRoute(method, `${WEBHOOK_TEST_PATH}/:id/:path`, (request, site) =>
    answerCall(site, method, request, true),
  ),
  openRoute(method, `${RESUME_PATHS.webhook}/:run`, (request, site) =>
    site.services.workflowRuns.answerCall(request.params.run, 'webhook', callOf(method, request))
      ? { message: '工作流繼續執行了。' }
      : refusal(404, '這次執行沒有在等人呼叫。'),
  ),
]);

type Call = Pick<SiteRequest<unknown, unknown>, 'headers' | 'query' | 'body'>;

async function answerCall(
  site: Site,
  method: string,
  { params, ...request }: Call & { params: { id: string; path: string } },
  isTest: boolean,
): Promise<Refusal | Record<string, unknown>> {
  const { tables, services } = site;
  const found = triggerAt(tables, params.id, params.path, WEBHOOK_TRIGGER);
  // An unknown address and a switched-off workflow get the same answer. The test address skips
  // only the check of the switch.
  if (!found || !(isTest || found.workflow.isActive))
    return refusal(404, '這個 Webhook 不存在，或是還沒啟用。');
  const values = triggerValues(found.node);
  if (textOf(values.method) !== method) return refusal(405, `這個 Webhook 只接受 ${textOf(values.method)}。`);
  const secret = textOf(values.secret);
  // The header is compared only if the node has a secret.
  if (secret && request.headers[SECRET_HEADER] !== secret) return refusal(401, '密鑰不對。');

  const run = startByItself(site, found.workflow, found.node.name, 'webhook', callOf(method, request));
  if (!run) return refusal(429, '這一小時的執行次數已經用完了。');
  // Unless the node responds with its last node, the caller is answered while the run still goes
  // on.
  if (values.respond !== 'lastNode') return { message: '工作流開始了。' };
  // A run that stops at a wait node also ends this waiting, or the caller's request would stay
  // open until somebody resumes the run.
  await services.workflowRuns.endedOrWaiting(run.id);
  const { status, error } = tables.workflowRuns.get(run.id)!;
  if (status === 'failed') return refusal(500, error ?? '');
  const last = tables.workflowRunTurns.where({ runId: run.id }).at(-1);
  return {
    data: outputsOfTurn(last)
      .flat()
      .map(({ json }) => json),
  };
}

function callOf(method: string, { headers, query, body }: Call) {
  // Comes first, so that a body nested too deeply is refused before it becomes part of a run.
  requireShallow(body);
  const open = Object.entries(headers).filter(([name]) => !PRIVATE_HEADERS.includes(name));
  return { method, headers: Object.fromEntries(open), query, body };
}
