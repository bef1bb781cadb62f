import type * as v from 'valibot';
import { call } from '../../http/endpoint';
import type { FindSent } from '../../conversation/requests/message-requests';
import type { HttpClient } from '../../http/http-client';
import { failureOf } from '../../http/request-failures';
import { outcomeOf } from '../../http/request-outcome';
import { replyStreamEndpoints as endpoints } from './reply-stream-endpoints';

// Each function returns the response for `readSseStream`, and rejects with an `HttpError` if the site refuses.

export type StreamFields<Name extends Exclude<keyof typeof endpoints, 'stop'>> = v.InferInput<
  (typeof endpoints)[Name]['form']
>;

export function streamWithFirstMessage(
  http: HttpClient,
  fields: StreamFields<'firstMessage'>,
  signal: AbortSignal,
  findSent: FindSent,
): Promise<Response> {
  return call(http, endpoints.firstMessage, { form: formOf(fields), signal, look: lookWith(findSent) });
}

export function streamChatReply(
  http: HttpClient,
  conversationId: string,
  fields: StreamFields<'reply'>,
  signal: AbortSignal,
  findSent: FindSent,
): Promise<Response> {
  const asked = { params: { conversationId }, form: formOf(fields), signal, look: lookWith(findSent) };
  return call(http, endpoints.reply, asked);
}

export function streamAskAgain(
  http: HttpClient,
  conversationId: string,
  messageId: string,
  fields: StreamFields<'askAgain'>,
  signal: AbortSignal,
): Promise<Response> {
  return call(http, endpoints.askAgain, {
    params: { conversationId, messageId },
    form: formOf(fields),
    signal,
  });
}

export function streamToolApproval(
  http: HttpClient,
  conversationId: string,
  pausedRowId: string,
  fields: StreamFields<'toolApproval'>,
  signal: AbortSignal,
): Promise<Response> {
  const params = { conversationId, messageId: pausedRowId };
  return call(http, endpoints.toolApproval, { params, form: formOf(fields), signal });
}

/** Resolves to false if the site refuses, so that the reply goes on. */
export async function stopReply(http: HttpClient, aiClientId: string): Promise<boolean> {
  const stopped = await outcomeOf('stopping an AI reply', () =>
    call(http, endpoints.stop, { params: { aiClientId } }).catch((error: unknown) => {
      // The reply has just ended.
      if (failureOf(error)?.status !== 404) throw error;
    }),
  );
  return stopped.ok;
}

/** If the message was saved but the response was lost, there is no stream to read. The reply then appears by sync. */
const lookWith = (findSent: FindSent) => async () => ((await findSent()) ? new Response('') : null);

const formOf = <Fields>(fields: Fields) => ({ ...fields, draws_tool_approval: '1' as const });
