import * as v from 'valibot';
import type { Does, Endpoint } from './endpoint';
import type { HttpClient, HttpSendOptions } from './http-client';
import { repeatUntilKnown, type Look } from './repeat-until-known';
import { failureOf, markNotSent, OfflineError } from './request-failures';
import { LONG_ANSWER_WITHIN_MS, type Sending, sendWithTimeLimit } from './send-with-time-limit';

/** Ends a change whose connection has died without a word, because later changes of the same thing wait for it. */
export const ANSWER_WITHIN_MS = 30_000;
/** Ends the wait for a save of another page that hangs. On a slow site, a read and a save may take half a minute. */
const OTHER_PAGE_WITHIN_MS = 60_000;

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
  http: Pick<HttpClient, 'inTurn' | 'connection' | 'locks' | 'holdUnsent'>,
  declared: Endpoint,
  write: Write,
): Promise<unknown> {
  const { signal, keepalive } = write.options;
  const { makeOptions } = write;
  const { does } = declared as Endpoint & { does?: Does };
  // Without an id in the address, there is nothing that a later request could set to another value, so the order does
  // not matter.
  const changesThing = declared.path.includes(':') && (declared.whenLost === 'if-missing' || does === 'set');
  const waits = declared.method !== 'POST' || changesThing || declared.usesSettings === true;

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
    const { connection } = http;
    const onWait = () => void Promise.resolve().then(() => http.holdUnsent?.(ended));
    const ended: Promise<unknown> = repeatUntilKnown({
      ...write,
      declared,
      send,
      signal,
      connection,
      onWait,
    });
    return ended;
  };
  if (!waits || keepalive || !http.inTurn) return work();
  // A patient request may wait for hours, so it only holds back other patient ones.
  const queue = write.isPatient || declared.usesSettings ? 'patient ' : '';
  let hasBegun = false;
  let isRefused = false;
  const ended = http.inTurn(queue + thingOf(declared, write.address), async () => {
    if (isRefused) return;
    hasBegun = true;
    return work();
  });
  if (write.isPatient || !http.connection?.saysOffline?.()) return ended;
  // An earlier change may hang for a minute, but while the page says that it is offline, the person hears at once that this
  // one was not sent.
  const refusal = Promise.resolve(http.connection.siteAnswers?.()).then((siteAnswers) => {
    if (siteAnswers || hasBegun) return ended;
    isRefused = true;
    throw new OfflineError();
  });
  return Promise.race([ended, refusal]);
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
