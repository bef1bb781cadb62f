import type { SignedEnvelope, SignedRequest } from '@velmora/core/platform/signed-request';
import { createPublicKey, generateKeyPairSync, sign } from 'node:crypto';
import type { SiteTables } from '../../kit/feature';

export function signedRequestOf(tables: SiteTables, fields: object): SignedRequest {
  const payload = JSON.stringify(fields);
  const signature = sign(null, Buffer.from(payload), privateKeyOf(tables)).toString('base64');
  return JSON.stringify({ payload, signature } satisfies SignedEnvelope);
}

/** The key's 32 bytes in base64, without the wrapping that DER puts before them. */
export const publicKeyOf = (tables: SiteTables): string =>
  createPublicKey(privateKeyOf(tables))
    .export({ format: 'der', type: 'spki' })
    .subarray(-32)
    .toString('base64');

/** Each site makes its own key when it first needs one. Removing the row changes the key. */
function privateKeyOf({ signingKeys }: SiteTables): string {
  const made = () =>
    generateKeyPairSync('ed25519').privateKey.export({ format: 'pem', type: 'pkcs8' }).toString();
  return (signingKeys.all()[0] ?? signingKeys.add({ privateKeyPem: made() })).privateKeyPem;
}
