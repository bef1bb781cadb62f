import { createPublicKey, type KeyObject } from 'node:crypto';
import { isRecord } from '@velmora/core/value/is-record';
import { SITE_KEY_PATH } from '@velmora/core/platform/signed-request';

/** The site's public key, which verifies every request that the site signs. */
export interface SiteKey {
  /** Returns the stored key, or reads it if there is none. */
  current(): Promise<KeyObject>;
  /** Reads the key again and replaces the stored one. */
  refresh(): Promise<KeyObject>;
}

/** The bytes that precede the 32 bytes of an Ed25519 key, defined by RFC 8410. */
const ED25519_SPKI_PREFIX = Buffer.from('302a300506032b6570032100', 'hex');
/** All checks wait for the same read, so a read that never ended would stop all work. */
const READ_MS = 30_000;

export function createSiteKey(parts: { fetch: typeof fetch; siteAddress: string }): SiteKey {
  let held: Promise<KeyObject> | undefined;

  function refresh(): Promise<KeyObject> {
    const read = fetchSiteKey(parts.fetch, parts.siteAddress);
    held = read;
    read.catch(() => {
      if (held === read) held = undefined;
    });
    return read;
  }

  return { current: () => held ?? refresh(), refresh };
}

async function fetchSiteKey(send: typeof fetch, siteAddress: string): Promise<KeyObject> {
  const response = await send(siteAddress + SITE_KEY_PATH, {
    headers: { 'Cache-Control': 'no-cache' },
    signal: AbortSignal.timeout(READ_MS),
  });
  if (!response.ok) throw new Error(`The site answered ${response.status} for its public key.`);
  const body: unknown = await response.json();
  const { algorithm, public_key } = isRecord(body) ? body : {};
  const bytes = Buffer.from(typeof public_key === 'string' ? public_key : '', 'base64');
  if (algorithm !== 'ed25519' || bytes.length !== 32)
    throw new Error('The site answered no Ed25519 public key.');
  return createPublicKey({ key: Buffer.concat([ED25519_SPKI_PREFIX, bytes]), format: 'der', type: 'spki' });
}
