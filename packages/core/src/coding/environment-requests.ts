/*
 * Asks the site whether a Subtask is working, either in an Environment's folder or in a
 * conversation's sandbox, and saves the GitHub account of an Environment. Each request runs inside
 * `outcomeOf`, so callers get a `RequestOutcome`.
 */
import { outcomeOf, type RequestOutcome } from '../http/request-outcome';
import { call } from '../http/endpoint';
import type { HttpClient } from '../http/http-client';
import { readThroughGap } from '../http/read-through-gap';
import {
  environmentGitHubAccountEndpoint,
  sandboxEndpoints,
  environmentWorkingEndpoint,
} from './sandbox-endpoints';

export function readEnvironmentWorking(http: HttpClient, id: string): Promise<RequestOutcome<boolean>> {
  return outcomeOf('reading whether a Subtask works on an Environment', async () => {
    // `readThroughGap` supplies the options for the call, so they must be passed on to it.
    const read = readThroughGap(http, (options) =>
      call(http, environmentWorkingEndpoint, { params: { id }, ...options }),
    );
    // Awaited inside the callback, so that a failed read rejects within `outcomeOf`.
    return (await read).working;
  });
}

export function readSandboxWorking(
  http: HttpClient,
  conversationId: string,
): Promise<RequestOutcome<boolean>> {
  return outcomeOf("reading whether a Subtask works in a conversation's sandbox", async () => {
    const read = readThroughGap(http, (options) =>
      call(http, sandboxEndpoints.working, { params: { conversationId }, ...options }),
    );
    return (await read).working;
  });
}

/** Sets the GitHub account with which a Cloud Environment pushes. */
export function saveEnvironmentGitHubAccount(http: HttpClient, id: string, credentialId: string) {
  return outcomeOf("saving an Environment's GitHub account", async () => {
    // The address also takes the permissions, so the body names only the account.
    const body = { github_credential_id: credentialId };
    return (await call(http, environmentGitHubAccountEndpoint, { params: { id }, body })).data;
  });
}
