import { generateKeyPairSync, sign } from 'node:crypto';
import type { SignedRequest } from '@velmora/core/platform/signed-request';

/** A site for tests that can only sign requests. */
export interface SigningSite {
  sign(payload: unknown): SignedRequest;
  /** Responds to every request with the public key, as `createSiteKey` reads it. */
  readonly fetch: typeof fetch;
}

export function createSigningSite(): SigningSite {
  const { publicKey, privateKey } = generateKeyPairSync('ed25519');
  const rawKey = publicKey.export({ format: 'der', type: 'spki' }).subarray(-32);
  return {
    sign(fields) {
      const payload = JSON.stringify(fields);
      return JSON.stringify({
        payload,
        signature: sign(null, Buffer.from(payload), privateKey).toString('base64'),
      });
    },
    fetch: async () => Response.json({ algorithm: 'ed25519', public_key: rawKey.toString('base64') }),
  };
}
