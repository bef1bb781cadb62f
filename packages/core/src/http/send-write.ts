import * as v from 'valibot';
import type { Timers } from '../time/timers';
import { withinTime } from '../time/within-time';
import type { Endpoint } from './endpoint';
import type { HttpClient, HttpSendOptions } from './http-client';
import { repeatUntilKnown, type Look } from './repeat-until-known';
import { failureOf, markNotSent, NoResponseError, withoutDoubt } from './request-failures';

/** After this time without a response, a request is given up, because later changes wait for it. */
export const ANSWER_WITHIN_MS = 30_000;
const LONG_ANSWER_WITHIN_MS = 900_000;
/**
 * A read is given up after this time without any data. It may take longer than a change, because only its own screen
 * waits for it.
 */
const READ_WITHIN_MS = 120_000;
/** A save waits only this long for that of another page, whose line may be silent. */
const OTHER_PAGE_WITHIN_MS = 10_000;
/** A request with a large body gets more time: as much as an upload takes at this speed. */
const BYTES_A_MS = 10;

interface Sending {
  timers: Pick<Timers, 'after'>;
  options: HttpSendOptions;
  send(options: HttpSendOptions): Promise<unknown>;
}

interface Write extends Sending {
  address: string;
  /** Reads what the request needs to know from the site before each try, such as the newest values of a form. */
  makeOptions?(): Promise<HttpSendOptions>;
  look: Look<unknown> | undefined;
  isPatient: boolean | undefined;
}

/**
 * Sends a request that changes something. If the response is lost, does what the endpoint declares. Changes of one
 * thing are sent in the order in which they were made. A POST that creates something or only reads does not wait for
 * others, unless it uses the settings that they change.
 */
export function sendWrite(
  http: Pick<HttpClient, 'inTurn' | 'line' | 'locks' | 'holdUnsent'>,
  declared: Endpoint,
  write: Write,
): Promise<unknown> {
  const { signal, keepalive } = write.options;
  const { makeOptions } = write;
  // Without an id in the address, there is nothing that a later request could set to another value, so the order does
  // not matter.
  const sets = 'does' in declared && declared.does === 'set' && declared.path.includes(':');
  const changesThing = declared.whenLost === 'if-missing' && declared.path.includes(':');
  const waits = declared.method !== 'POST' || sets || changesThing || declared.usesSettings === true;

  const sendNewest = async (onRead?: () => void) => {
    const options = await makeOptions!()
      .catch((error: unknown) => {
        throw markNotSent(error);
      })
      .finally(onRead);
    return sendOnce(declared, { ...write, options });
  };
  const send = () => {
    if (!makeOptions) return sendOnce(declared, write);
    if (!waits || keepalive || !http.locks) return sendNewest();
    // Otherwise this request would undo what another page saves after the read.
    const name = `velmora-save ${thingOf(declared, write.address)}`;
    const { promise: hasRead, resolve: onRead } = Promise.withResolvers<void>();
    // If the page closes while another one saves, this request is never sent.
    http.holdUnsent?.(hasRead);
    return http.locks.run(name, () => sendNewest(onRead), OTHER_PAGE_WITHIN_MS);
  };
  const work = () => {
    // A page that closes cannot wait for anything.
    if (keepalive) return send();
    const { line } = http;
    const onWait = () => void Promise.resolve().then(() => http.holdUnsent?.(ended));
    const ended: Promise<unknown> = repeatUntilKnown({
      ...write,
      declared,
      send,
      signal,
      line,
      onWait,
    });
    return ended;
  };
  if (!waits || keepalive || !http.inTurn) return work();
  // A patient request may wait for hours, so it only holds back those with the same address.
  const thing = declared.isPatient ? write.address : thingOf(declared, write.address);
  // Requests that set something have their own queue, so that stopping a task does not wait for a slow change of its name.
  return http.inTurn(sets ? `set ${thing}` : thing, work);
}

/**
 * Sends a request that only reads. If the site stays silent, it fails at last. Otherwise its screen, and each later read
 * of the same data, would wait until the window is reloaded.
 */
export async function sendRead({ isLong }: Endpoint, read: Sending): Promise<unknown> {
  try {
    return await sendWithTimeLimit(read, isLong ? LONG_ANSWER_WITHIN_MS : READ_WITHIN_MS, true);
  } catch (error) {
    throw withoutDoubt(error);
  }
}

/** The address up to the last id. The rest names a part of the thing or an action on it. */
export function thingOf({ path }: Pick<Endpoint, 'path'>, address: string): string {
  const part = path.replace(/^.*:\w+/, '');
  const bare = address.split('?')[0]!;
  return part !== path && part !== '' && bare.endsWith(part) ? bare.slice(0, -part.length) : bare;
}

async function sendOnce(declared: Endpoint, write: Write): Promise<unknown> {
  const { method, whenLost, answer } = declared;
  try {
    return await sendWithTimeLimit(write, timeLimitOf(declared));
  } catch (error) {
    if (method !== 'DELETE' || whenLost !== 'again' || failureOf(error)?.status !== 404) throw error;
    // If the thing no longer exists, it was deleted, perhaps by an earlier try of this request.
    if (typeof answer === 'string') return undefined;
    const nothing = v.safeParse(answer, {});
    if (!nothing.success) throw error;
    return nothing.output;
  }
}

const timeLimitOf = ({ isLong }: Endpoint) => (isLong ? LONG_ANSWER_WITHIN_MS : ANSWER_WITHIN_MS);

/** For a stream, the time limit ends with its first part. */
function sendWithTimeLimit(
  { timers, options, send }: Sending,
  answerMs: number,
  /**
   * For a read, the time begins anew with each part that arrives, because a long list may take minutes on a slow
   * connection.
   */
  isRead = false,
): Promise<unknown> {
  const ms = answerMs + bytesOf(options) / BYTES_A_MS;
  const stop = new AbortController();
  const signal = options.signal ? AbortSignal.any([options.signal, stop.signal]) : stop.signal;
  let onPart = () => {};
  const sent = send({ ...options, signal, ...(isRead && { onPart: () => onPart() }) });
  return withinTime(
    (restart) => {
      onPart = restart;
      return sent;
    },
    ms,
    timers,
    () => {
      const late = new NoResponseError(`No response within ${ms} ms.`);
      stop.abort(late);
      return late;
    },
  );
}

function bytesOf({ json, formData }: HttpSendOptions): number {
  if (!formData) return json === undefined ? 0 : JSON.stringify(json).length;
  return [...formData.values()].reduce(
    (sum, each) => sum + (typeof each === 'string' ? each.length : each.size),
    0,
  );
}
