import { isRecord } from '../value/is-record';
import { bytesOfBase64Url } from './base64-url';

/** The id of the person for whom an access token was issued. Null if the token does not contain it. */
export function ownerOf(accessToken: string): string | null {
  return textOf(claimsOf(accessToken)?.sub);
}

/** The id of the client for which an access token was issued. */
export function clientOf(accessToken: string): string | null {
  const audience = claimsOf(accessToken)?.aud;
  return textOf(Array.isArray(audience) ? audience[0] : audience);
}

/** Whether one of the scopes is missing in the token. False if the token does not list its scopes. */
export function lacksAScope(accessToken: string, scopes: readonly string[]): boolean {
  const granted = claimsOf(accessToken)?.scopes;
  return Array.isArray(granted) && scopes.some((scope) => !granted.includes(scope));
}

/** Reads the claims without checking the signature. Only the site can check it, and does so at every request. */
function claimsOf(accessToken: string): Record<string, unknown> | null {
  try {
    const bytes = bytesOfBase64Url(accessToken.split('.')[1] ?? '');
    const claims: unknown = JSON.parse(new TextDecoder().decode(bytes));
    return isRecord(claims) ? claims : null;
  } catch {
    return null;
  }
}

const textOf = (value: unknown) =>
  typeof value === 'string' || typeof value === 'number' ? String(value) : null;
