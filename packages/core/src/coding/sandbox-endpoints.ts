import * as v from 'valibot';
import { environmentShape } from '../ai-agent/environments/create-environment-endpoint';
import { WORK_FOLDERS_PATH } from '../ai-agent/environments/allowance-requests';
import { endpoint, idAsText, lenientOptional, rowsOf } from '../http/endpoint';
import type { LocalFolderAnswer } from '../platform/local-folder-answer';

const SANDBOX = '/ai-agent/api/conversations/:conversationId/sandbox';

const STARTING = { ok: false, reason: 'environment_starting' } as const;

/** While the sandbox is starting, the site responds with 202 and either the `state` "starting" or no `data`. */
const orStarting = <Shape extends v.GenericSchema>(shape: Shape) =>
  v.union([
    v.pipe(
      v.object({ state: v.literal('starting') }),
      v.transform(() => STARTING),
    ),
    v.pipe(
      v.nullish(v.object({ data: v.optional(v.never()) })),
      v.transform(() => STARTING),
    ),
    v.pipe(
      v.object({ data: shape }),
      v.transform((body) => ({ ok: true, value: (body as { data: unknown }).data })),
    ),
  ]) as unknown as v.GenericSchema<
    { data: v.InferInput<Shape> } | { state: 'starting' },
    LocalFolderAnswer<v.InferOutput<Shape>>
  >;

const pathShape = v.object({ path: v.optional(v.string(), '') });
const nameShape = v.object({ name: v.string() });
/** For an action without a result. Any `data` means that it was done. */
const noValueShape = orStarting(
  v.pipe(
    v.unknown(),
    v.transform(() => null),
  ),
);
const workingShape = v.object({ working: v.boolean() });
const workingAnswerShape = v.union([
  v.pipe(
    v.object({ data: workingShape }),
    v.transform(({ data }) => data),
  ),
  workingShape,
]);

/**
 * The reads, git commands and background commands of a conversation's sandbox. A 409 has the `reason`
 * "environment_unavailable" or "no_sandbox". A 422 has another reason, with `message`, `size` and `most` where they
 * apply.
 */
export const sandboxEndpoints = {
  changes: endpoint({
    method: 'GET',
    path: `${SANDBOX}/changes`,
    answer: orStarting(
      rowsOf(
        v.object({
          path: v.string(),
          previousPath: lenientOptional(v.string()),
          state: v.fallback(v.picklist(['added', 'changed', 'deleted', 'renamed', 'conflicted']), 'changed'),
        }),
      ),
    ),
  }),
  diff: endpoint({
    method: 'GET',
    path: `${SANDBOX}/diff`,
    query: pathShape,
    answer: orStarting(v.object({ text: v.string(), binary: v.boolean(), cut: v.boolean() })),
  }),
  files: endpoint({
    method: 'GET',
    path: `${SANDBOX}/files`,
    query: pathShape,
    answer: orStarting(
      v.object({
        entries: rowsOf(
          v.object({
            name: v.string(),
            path: v.string(),
            kind: v.fallback(v.picklist(['folder', 'file']), 'file'),
            size: lenientOptional(v.number()),
          }),
        ),
        more: v.boolean(),
      }),
    ),
  }),
  file: endpoint({
    method: 'GET',
    path: `${SANDBOX}/file`,
    query: pathShape,
    answer: orStarting(
      v.variant('binary', [
        v.object({ binary: v.literal(true), size: v.number() }),
        v.object({
          binary: v.literal(false),
          text: v.string(),
          encoding: v.fallback(v.picklist(['utf-8', 'big5']), 'utf-8'),
          size: v.number(),
        }),
      ]),
    ),
  }),
  backgroundCommands: endpoint({
    method: 'GET',
    path: `${SANDBOX}/background-commands`,
    answer: orStarting(
      rowsOf(
        v.object({
          id: idAsText,
          command: v.string(),
          folder: v.string(),
          startedAt: v.string(),
          lastLines: v.array(v.string()),
        }),
      ),
    ),
  }),
  stopBackgroundCommand: endpoint({
    method: 'POST',
    path: `${SANDBOX}/background-commands/:commandId/stop`,
    whenLost: 'again',
    does: 'set',
    answer: noValueShape,
  }),
  branches: endpoint({
    method: 'GET',
    path: `${SANDBOX}/branches`,
    answer: orStarting(
      v.object({
        current: v.nullable(v.string()),
        detachedAt: v.nullish(v.string(), null),
        branches: v.array(v.string()),
      }),
    ),
  }),
  switchBranch: endpoint({
    method: 'POST',
    path: `${SANDBOX}/branches/switch`,
    body: nameShape,
    whenLost: 'again',
    isLong: true,
    does: 'act',
    answer: noValueShape,
  }),
  makeBranch: endpoint({
    method: 'POST',
    path: `${SANDBOX}/branches`,
    body: nameShape,
    whenLost: 'if-missing',
    isLong: true,
    answer: noValueShape,
  }),
  commit: endpoint({
    method: 'POST',
    path: `${SANDBOX}/commit`,
    body: v.object({ message: v.string() }),
    whenLost: 'if-missing',
    isLong: true,
    /** The new commit's short id. */
    answer: orStarting(v.fallback(v.string(), '')),
  }),
  push: endpoint({
    method: 'POST',
    path: `${SANDBOX}/push`,
    whenLost: 'again',
    does: 'act',
    answer: orStarting(v.object({ run_id: idAsText })),
  }),
  /** `state` is "pushing" until the run ends. Then `data` is the upstream branch that was pushed to. */
  pushRun: endpoint({
    method: 'GET',
    path: `${SANDBOX}/push-runs/:runId`,
    answer: v.object({ state: lenientOptional(v.string()), data: lenientOptional(v.string()) }),
  }),
  pullRequestAddress: endpoint({
    method: 'GET',
    path: `${SANDBOX}/pull-request-address`,
    answer: orStarting(v.string()),
  }),
  /** Whether a Subtask is working in the sandbox. This request does not start a sleeping sandbox. */
  working: endpoint({ method: 'GET', path: `${SANDBOX}/working`, answer: workingAnswerShape }),
};

/** Whether a Subtask of any conversation is working in a folder on a computer. */
export const environmentWorkingEndpoint = endpoint({
  method: 'GET',
  path: `${WORK_FOLDERS_PATH}/:id/working`,
  answer: workingAnswerShape,
});

/** Sets the GitHub account of a Cloud Environment. Its permissions are saved at the same address. */
export const environmentGitHubAccountEndpoint = endpoint({
  method: 'PATCH',
  path: `${WORK_FOLDERS_PATH}/:id`,
  body: v.object({ github_credential_id: v.string() }),
  whenLost: 'again',
  answer: v.object({ data: environmentShape }),
});
