import { serverTimeMs } from '../../time/time-words';
import { call } from '../../http/endpoint';
import type { HttpClient } from '../../http/http-client';
import { conversationSandboxEndpoint } from './conversation-sandbox-endpoint';
import { type SetupRun, setupRunOf } from './setup-run';

/** The sandbox that one conversation has in a Cloud Environment. */
export interface ConversationSandbox {
  state: string | null;
  /** An explanation of that state for the person, if there is one. */
  words: string | null;
  setupRun: SetupRun | null;
  /** The time of this read by the site's clock. */
  readAt: string | null;
}

export const SETUP_RUN_READ_AGAIN_MS = 5000;

/** A Setup Script may run for ten minutes. Half a minute is added, as the site does. */
const LONGEST_SETUP_RUN_MS = 630_000;

export const conversationSandboxKey = (conversationId: string) =>
  ['ai-agent', 'conversation-sandbox', conversationId] as const;

export async function readConversationSandbox(
  http: HttpClient,
  conversationId: string,
): Promise<ConversationSandbox> {
  const { data } = await call(http, conversationSandboxEndpoint, { params: { conversationId } });
  return { state: data.state, words: data.words, setupRun: setupRunOf(data.setup_run), readAt: data.read_at };
}

/**
 * Returns false when no further read is needed. While a Subtask prepares to run, a Setup Run may start at any moment.
 */
export function setupRunReadAgainMs(
  sandbox: ConversationSandbox | null,
  readying: boolean,
  nowMs: number,
): number | false {
  if (readying) return SETUP_RUN_READ_AGAIN_MS;
  if (sandbox?.setupRun?.state !== 'running') return false;

  const startMs = serverTimeMs(sandbox.setupRun.startedAt);
  // Measured on the site's clock, because this device's may be wrong.
  const momentMs = serverTimeMs(sandbox.readAt) ?? nowMs;
  return startMs === null || momentMs - startMs <= LONGEST_SETUP_RUN_MS ? SETUP_RUN_READ_AGAIN_MS : false;
}
