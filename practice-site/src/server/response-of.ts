/*
 * Turns the value a route returned into an HTTP response, and runs event streams until their work
 * is done. `responseOf` picks the form by the type of the reply and hands an `EventStream` to
 * `streamEvents`, whose work gets a signal from `leaveSignalOf` to learn that the client has gone.
 */
import { printExactJson } from '@velmora/core/json/long-number';
import type { HttpBindings } from '@hono/node-server';
import type { Context } from 'hono';
import { streamSSE } from 'hono/streaming';
import type { ServerResponse } from 'node:http';
import { setImmediate } from 'node:timers/promises';
import { isAbort } from '../kit/background';
import { EventStream } from '../kit/event-stream';
import { Refusal } from '../kit/refusal';

type OnFault = (error: unknown) => void;

/** Turns what a route returned into its response. */
export function responseOf(reply: unknown, context: Context, onFault: OnFault): Response {
  if (reply instanceof Response) return reply;
  if (reply instanceof Refusal) return Response.json(reply.body, { status: reply.status });
  if (reply instanceof EventStream) return streamEvents(reply, context, onFault);
  if (reply === undefined) return new Response(null, { status: 204 });
  return new Response(printExactJson(reply), { headers: { 'content-type': 'application/json' } });
}

/** A signal that aborts when the client leaves before the response is complete. */
export function leaveSignalOf(outgoing: ServerResponse): AbortSignal {
  if (outgoing.destroyed) return AbortSignal.abort();
  const left = new AbortController();
  // "close" also follows a complete response, so only an unfinished one counts as the client
  // leaving.
  outgoing.once('close', () => outgoing.writableFinished || left.abort());
  return left.signal;
}

function streamEvents({ work }: EventStream, context: Context, onFault: OnFault): Response {
  const { outgoing } = context.env as HttpBindings;
  return streamSSE(context, async (stream) => {
    let written: Promise<unknown> = Promise.resolve();
    // Callers do not wait for their writes, so each is chained to the one before to keep the
    // order. After a write fails, the later ones are skipped.
    const inTurn = (write: () => Promise<unknown>) => void (written = written.then(write));
    try {
      await work({
        signal: leaveSignalOf(outgoing),
        send(event, value) {
          // `JSON.stringify(undefined)` gives no text, so a missing value is sent as `null`.
          const data = JSON.stringify(value ?? null);
          inTurn(() => stream.writeSSE({ event: event ?? undefined, data }));
        },
        write: (text) => inTurn(() => stream.write(text)),
        cut: () =>
          inTurn(async () => {
            // Hono hands the last chunk to the socket a turn of the event loop later.
            while (!outgoing.headersSent && !outgoing.destroyed) await setImmediate();
            await setImmediate();
            outgoing.socket?.destroySoon();
          }),
      });
    } catch (error) {
      // An abort is the expected end when the client leaves, so it is not reported as a fault.
      if (!isAbort(error)) onFault(error);
    }
    // Hono closes the stream once this callback ends, so writes still queued, and a queued cut,
    // have to finish first.
    await written;
  });
}
