import type { ReplyEvents } from '@velmora/core/ai-agent/reply/reply-events';
import { AI_CONVERSATIONS_PATH } from '@velmora/core/ai-agent/requests/ai-conversation-path';
import { SITE_CHECK_PATH } from '@velmora/core/http/check-site';
import { createHttpClient } from '@velmora/core/http/http-client';
import { cutLines, quickPauses } from '../hand-http';

/** A request that waits until the test answers it. */
export interface HeldRequest {
  /** The method and the path, with "~" for the AI conversations' base. */
  line: string;
  /** The pairs of a form, in their order. */
  form: [string, string][];
  fields: Record<string, string>;
  json: unknown;
  signal: AbortSignal | null;
  answer(body: unknown, status?: number): void;
  /** Fails like a request that does not reach the server. Its immediate repeat fails too. */
  fail(): void;
  /** Answers with a stream that the test writes event by event. */
  stream(): HandStream;
}

export interface HandStream {
  /** Resolves after the reader had time to handle the event. */
  send<Name extends keyof ReplyEvents>(name: Name, data: ReplyEvents[Name]): Promise<void>;
  end(): void;
  loseConnection(): void;
}

/**
 * For tests that decide the order of the responses. By itself, this site only answers the check whether it can be
 * reached.
 */
export function createHandSite() {
  const requests: HeldRequest[] = [];
  let returned = 0;
  let checkHeld: Promise<void> | undefined;

  const isCut = cutLines();
  const fetch = async (address: string, init: RequestInit) => {
    if (address === SITE_CHECK_PATH) {
      await checkHeld;
      return Response.json({});
    }
    const isStream = new Headers(init.headers).get('accept') === 'text/event-stream';
    if (init.method === 'GET' || isStream) return held(address, init);
    const line = `${init.method} ${address}`;
    if (isCut(line)) throw new TypeError('Failed to fetch');
    return isCut.after(line, held(address, init));
  };

  const held = (address: string, init: RequestInit) =>
    new Promise<Response>((resolve, reject) => {
      const { body, signal = null } = init;
      signal?.throwIfAborted();
      signal?.addEventListener('abort', () => reject(signal.reason));
      const form = body instanceof FormData ? ([...body] as [string, string][]) : [];
      requests.push({
        line: `${init.method} ${address.replace(AI_CONVERSATIONS_PATH, '~')}`,
        form,
        fields: Object.fromEntries(form),
        json: typeof body === 'string' ? JSON.parse(body) : undefined,
        signal,
        answer: (answer, status = 200) => resolve(Response.json(answer, { status })),
        fail: () => reject(new TypeError('Failed to fetch')),
        stream: () => handStream(resolve),
      });
    });

  return {
    requests,
    http: {
      ...createHttpClient({
        baseUrl: '',
        tokens: { token: () => null, ensure: async () => null },
        fetch: fetch as typeof globalThis.fetch,
      }),
      timers: quickPauses,
    },
    /** Keeps the site from responding to the check until the returned function is called. */
    holdCheck(): () => void {
      let end = () => {};
      checkHeld = new Promise((resolve) => (end = resolve));
      return end;
    },
    /** The oldest request that this function has not returned yet. */
    async next(): Promise<HeldRequest> {
      await nextTurn();
      const request = requests[returned++];
      if (!request) throw new Error('No further request was made.');
      return request;
    },
  };
}

/** Waits until all promises have settled that wait for no timer or response. */
export const nextTurn = () => new Promise<void>((resolve) => setTimeout(resolve));

function handStream(respond: (response: Response) => void): HandStream {
  let body!: ReadableStreamDefaultController<Uint8Array>;
  respond(new Response(new ReadableStream({ start: (controller) => void (body = controller) })));
  return {
    send(name, data) {
      body.enqueue(new TextEncoder().encode(`event: ${name}\ndata: ${JSON.stringify(data)}\n\n`));
      return nextTurn();
    },
    end: () => body.close(),
    loseConnection: () => body.error(new TypeError('network error')),
  };
}
