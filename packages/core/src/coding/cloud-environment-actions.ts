/*
 * Implements the environment actions for a conversation's cloud sandbox by calling the site's
 * endpoints. Errors thrown by a request are turned into refusals: `refusalOfRead` serves requests
 * that only read, `refusalOfStep` those that change something and may have taken effect without a
 * response. A push is started with one request and then followed by reading its run. A second set
 * of actions answers without sending a request, for use while offline.
 */
import { call } from '../http/endpoint';
import type { HttpClient } from '../http/http-client';
import { isRetryable } from '../http/is-retryable';
import { markOutcomeUnknown } from '../http/request-failures';
import type { LocalFolderAnswer } from '../platform/local-folder-answer';
import { systemTimers, type Timers } from '../time/timers';
import {
  GIT_FAILED_ANSWER,
  NEEDS_CONNECTION_ANSWER,
  refusalOfRead,
  refusalOfStep,
} from './cloud-environment-answer';
import type { EnvironmentActions } from './environment-actions';
import { readSandboxWorking } from './environment-requests';
import { sandboxEndpoints as sandbox } from './sandbox-endpoints';

/**
 * The pause before each read of a push run, in milliseconds.
 */
const PUSH_RUN_READ_MS = 2000;

/** Each conversation has a sandbox of its own, so these actions ignore the `folder` argument. */
export function cloudEnvironmentActions(
  http: HttpClient,
  conversationId: string,
  timers: Timers = systemTimers,
): EnvironmentActions {
  const params = { conversationId };
  return {
    changes: () => call(http, sandbox.changes, { params }).catch(refusalOfRead),
    diffOf: (_, path) => call(http, sandbox.diff, { params, query: { path } }).catch(refusalOfRead),
    listLevel: (_, path) => call(http, sandbox.files, { params, query: { path } }).catch(refusalOfRead),
    readForViewing: (_, path) => call(http, sandbox.file, { params, query: { path } }).catch(refusalOfRead),
    // The two actions for background commands take the conversation from their argument, not from
    // the one these actions were created for.
    listBackgroundCommands: (id) =>
      call(http, sandbox.backgroundCommands, { params: { conversationId: id } }).catch(refusalOfRead),
    stopBackgroundCommand: (id, commandId) =>
      call(http, sandbox.stopBackgroundCommand, { params: { conversationId: id, commandId } }).catch(
        refusalOfStep,
      ),
    branches: () => call(http, sandbox.branches, { params }).catch(refusalOfRead),
    switchBranch: (_, name) =>
      call(http, sandbox.switchBranch, { params, body: { name } }).catch(refusalOfStep),
    makeBranch(_, name) {
      // Tells from the branch list whether the branch was made: it counts as done only if it is
      // now the current one. Null means that this could not be confirmed.
      const look = async () => {
        const now = await call(http, sandbox.branches, { params });
        return now.ok && now.value.current === name ? ({ ok: true, value: null } as const) : null;
      };
      return call(http, sandbox.makeBranch, { params, body: { name }, look }).catch(refusalOfStep);
    },
    commitAll(_, message) {
      // A commit takes all changes. The site tells the id of the commit only in the response that was lost.
      const look = async () => {
        // An empty list of changes means that the commit went through. Its id is not known then,
        // so the value is an empty text.
        const left = await call(http, sandbox.changes, { params });
        return left.ok && left.value.length === 0 ? ({ ok: true, value: '' } as const) : null;
      };
      return call(http, sandbox.commit, { params, body: { message }, look }).catch(refusalOfStep);
    },
    push: () => pushThroughTheSite(http, conversationId, timers).catch(refusalOfStep),
    pullRequestAddress: () => call(http, sandbox.pullRequestAddress, { params }).catch(refusalOfRead),
    isWorking: () => readSandboxWorking(http, conversationId),
  };
}

const needsConnection = async () => NEEDS_CONNECTION_ANSWER;

export const OFFLINE_CLOUD_ENVIRONMENT_ACTIONS: EnvironmentActions = {
  changes: needsConnection,
  diffOf: needsConnection,
  listLevel: needsConnection,
  readForViewing: needsConnection,
  listBackgroundCommands: needsConnection,
  stopBackgroundCommand: needsConnection,
  branches: needsConnection,
  switchBranch: needsConnection,
  makeBranch: needsConnection,
  commitAll: needsConnection,
  push: needsConnection,
  pullRequestAddress: needsConnection,
  // This answer has a shape of its own, so it cannot share `needsConnection`.
  isWorking: async () => ({ ok: false, refusal: null }),
};

/** A push may take longer than a request. The site therefore starts a run, whose state is read until it has ended. */
async function pushThroughTheSite(
  http: HttpClient,
  conversationId: string,
  timers: Timers,
): Promise<LocalFolderAnswer<string>> {
  // An error here is thrown unmarked, since no run is known yet.
  const started = await call(http, sandbox.push, { params: { conversationId } });
  if (!started.ok) return started;

  const params = { conversationId, runId: started.value.run_id };
  // The number of reads has no limit. The loop ends when the state is no longer pushing or when a
  // read throws.
  for (;;) {
    await new Promise<void>((resolve) => timers.after(PUSH_RUN_READ_MS, resolve));
    // The push continues while the connection is lost.
    const { state, data } = await call(http, sandbox.pushRun, { params, isPatient: true }).catch(
      (error: unknown) => {
        // The push has started, so a failed read says nothing about its result. The mark lets
        // `refusalOfStep` answer that it may have been completed instead of reporting a failure.
        throw isRetryable(error) ? markOutcomeUnknown(error) : error;
      },
    );
    // An ended run with data, such as origin/main, is a success; one without data is a failed
    // push.
    if (state !== 'pushing') return data === undefined ? GIT_FAILED_ANSWER : { ok: true, value: data };
  }
}
