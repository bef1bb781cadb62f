import * as v from 'valibot';
import type { Timers } from '../time/timers';
import { withinTime } from '../time/within-time';
import type { Endpoint } from './endpoint';
import type { HttpClient, HttpSendOptions } from './http-client';
import { failureOf, keepUnsure, NoResponseError, responseWasLost } from './request-failures';

/** A line that died without a word is given up after this long, since later writes wait for the earlier one. */
export const ANSWER_WITHIN_MS = 30_000;
const LONG_ANSWER_WITHIN_MS = 900_000;
/** A renewal is sent again after this long: the site takes a refresh token for 30 seconds after its first use. */
const URGENT_ANSWER_WITHIN_MS = 8_000;
/** The slowest upload that is waited for. */
const BYTES_A_MS = 10;

/** What a request meets that has been carried out before: the thing is gone, closed, or already so. */
const STATUSES_OF_A_REPEAT = [401, 403, 404, 409];

/**
 * Asks the site whether it has done what was asked, and returns the response that was lost, or null if it has not.
 * Where no response is read, it returns a boolean.
 */
export type Look<Answer> = [Answer] extends [void] ? () => Promise<boolean> : () => Promise<Answer | null>;

interface Write {
  timers: Pick<Timers, 'after'>;
  address: string;
  options: HttpSendOptions;
  look: Look<unknown> | undefined;
  send(options: HttpSendOptions): Promise<unknown>;
}

/**
 * Makes a request that writes, and does as its declaration says when the response was lost. Writes to one thing go out in
 * the order in which they were asked for. A POST that makes something of its own, or only asks, waits for none.
 */
export function writeSurely(http: HttpClient, declared: Endpoint, write: Write): Promise<unknown> {
  const work = () => carriedOut(declared, write);
  const waits = (declared.method !== 'POST' || declared.whenLost === 'look') && !write.options.keepalive;
  return waits && http.inTurn ? http.inTurn(thingOf(declared, write.address), work) : work();
}

/** The address up to the last id in it: what follows names a part of the thing, or a step that it takes. */
export function thingOf({ path }: Pick<Endpoint, 'path'>, address: string): string {
  const part = path.replace(/^.*:\w+/, '');
  const bare = address.split('?')[0]!;
  return part !== path && part !== '' && bare.endsWith(part) ? bare.slice(0, -part.length) : bare;
}

async function carriedOut(declared: Endpoint, write: Write): Promise<unknown> {
  const { whenLost } = declared;
  const asksOnly = 'does' in declared && declared.does === 'ask';
  const isStopped = () => write.options.signal?.aborted === true;
  try {
    return await answerOf(declared, write);
  } catch (error) {
    const wasLost = responseWasLost(error);
    const isOfARepeat = STATUSES_OF_A_REPEAT.includes(failureOf(error)?.status ?? 0);
    // The browser repeats some requests by itself, so the first refusal may already be that of a repeat.
    if (whenLost === 'look' && (wasLost || isOfARepeat) && !isStopped()) {
      const found = await write.look!().catch(() => null);
      if (found !== null && found !== false) return found === true ? undefined : found;
    }
    if (!wasLost) throw error;
    // Such a POST waits for no other write, so by the time limit a later one may have overtaken it. Sent again then, the
    // stop of a task would end the work that was asked for since.
    const isTooLate = error instanceof NoResponseError && 'does' in declared && declared.does === 'set';
    if (whenLost !== 'again' || isTooLate || isStopped()) throw keepUnsure(error);
  }

  try {
    return await answerOf(declared, write);
  } catch (error) {
    if (asksOnly) throw error;
    const isOfARepeat = STATUSES_OF_A_REPEAT.includes(failureOf(error)?.status ?? 0);
    throw isOfARepeat || responseWasLost(error) ? keepUnsure(error) : error;
  }
}

async function answerOf(declared: Endpoint, write: Write): Promise<unknown> {
  const { method, whenLost, answer } = declared;
  try {
    return await withEnd(write, patienceWith(declared));
  } catch (error) {
    if (method !== 'DELETE' || whenLost !== 'again' || failureOf(error)?.status !== 404) throw error;
    // What is not there any more is deleted, maybe by an earlier try of this very request.
    if (typeof answer === 'string') return undefined;
    const nothing = v.safeParse(answer, {});
    if (!nothing.success) throw error;
    return nothing.output;
  }
}

function patienceWith({ isLong, isUrgent }: Endpoint): number {
  if (isUrgent) return URGENT_ANSWER_WITHIN_MS;
  return isLong ? LONG_ANSWER_WITHIN_MS : ANSWER_WITHIN_MS;
}

/** Of a stream, only the beginning is waited for. */
function withEnd({ timers, options, send }: Write, answerMs: number): Promise<unknown> {
  const ms = answerMs + bytesOf(options) / BYTES_A_MS;
  const stop = new AbortController();
  const signal = options.signal ? AbortSignal.any([options.signal, stop.signal]) : stop.signal;
  const sent = send({ ...options, signal });
  return withinTime(
    () => sent,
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
