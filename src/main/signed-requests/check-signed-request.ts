import { type KeyObject, verify } from 'node:crypto';
import { isRecord } from '@velmora/core/value/is-record';
import { parsedJson } from '@velmora/core/json/parsed-json';
import type { SignedEnvelope, SignedFields, SignedRequest } from '@velmora/core/platform/signed-request';
import type { SiteClock } from './site-clock';
import type { SiteKey } from './site-key';

/** The payload of a request after its shared fields were checked. Each runner reads its own fields from the rest. */
export type SignedPayload = SignedFields & Readonly<Record<string, unknown>>;

/** The reason of a refusal is only written to the log. */
export type CheckedRequest<Request = SignedPayload> =
  | { ok: true; request: Request; /** Until the request expires. */ msLeft: number }
  | { ok: false; reason: string };

export interface CheckFacts {
  readonly siteKey: SiteKey;
  readonly siteClock: SiteClock;
  readonly computerKey: string;
  readonly ranIds: ReadonlySet<string>;
}

/**
 * Accepts a request if the site has signed it for this computer, it has not expired and its id has not run yet. Fails
 * if the site's key cannot be read.
 */
export async function checkSignedRequest(signed: SignedRequest, facts: CheckFacts): Promise<CheckedRequest> {
  const envelope = parseEnvelope(signed);
  if (!envelope) return { ok: false, reason: 'malformed' };
  if (!(await isSignedByTheSite(envelope, facts.siteKey))) return { ok: false, reason: 'bad_signature' };

  const request = fieldsOf(envelope.payload);
  if (!request) return { ok: false, reason: 'malformed' };
  if (request.computer_key !== facts.computerKey) return { ok: false, reason: 'other_computer' };
  const msLeft = Date.parse(request.expires_at) - (await facts.siteClock.now());
  // Written this way, an invalid date is refused too.
  if (!(msLeft > 0)) return { ok: false, reason: 'expired' };
  if (facts.ranIds.has(request.id)) return { ok: false, reason: 'ran_before' };
  return { ok: true, request, msLeft };
}

export function fieldsOf(payload: string): SignedPayload | null {
  const fields = parsedJson(payload);
  if (!isRecord(fields)) return null;
  const { id, computer_key, expires_at } = fields;
  return typeof id === 'string' && typeof computer_key === 'string' && typeof expires_at === 'string'
    ? { ...fields, id, computer_key, expires_at }
    : null;
}

function parseEnvelope(signed: SignedRequest): SignedEnvelope | null {
  const envelope = parsedJson(signed);
  const { payload, signature } = isRecord(envelope) ? envelope : {};
  return typeof payload === 'string' && typeof signature === 'string' ? { payload, signature } : null;
}

async function isSignedByTheSite({ payload, signature }: SignedEnvelope, siteKey: SiteKey): Promise<boolean> {
  const verifies = (key: KeyObject) =>
    verify(null, Buffer.from(payload), key, Buffer.from(signature, 'base64'));
  if (verifies(await siteKey.current())) return true;
  // The site may have changed its key since it was read.
  return siteKey.refresh().then(verifies, () => false);
}
