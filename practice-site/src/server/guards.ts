import type { IncomingHttpHeaders } from 'node:http';
import { refusal, type Refusal } from '../kit/refusal';
import type { Site } from '../kit/site';
import type { PersonRow } from '../shared/people';

/**
 * The requests that are open to a person who has not verified their phone yet: the start-up, the codes and the
 * sign-out.
 */
const BEFORE_THE_PHONE = /^\/(workspace\/api\/|api\/message\/token$)/;

export const bearerOf = (headers: IncomingHttpHeaders) =>
  headers.authorization?.replace(/^Bearer /, '') ?? '';

/** Returns the person as whom the request acts, and the scopes of its token. */
export function askerOf({ tokens, tables }: Site, headers: IncomingHttpHeaders) {
  const holder = tokens.holderOf(bearerOf(headers));
  return { person: holder ? tables.people.get(holder.personId) : undefined, scopes: holder?.scopes ?? [] };
}

/** The requests that each scope of a token allows. */
const REQUESTS_OF_SCOPE: Record<string, RegExp> = {
  workspace: /^/,
  push: /^GET \/notification\/api\//,
  assets: /^GET \/(media-editor\/api\/assets|workspace\/api\/media-file)\b/,
};

/** `request` is the method and the path. */
export const refusalOfScopes = (scopes: string[], request: string): Refusal | null =>
  scopes.some((scope) => REQUESTS_OF_SCOPE[scope]?.test(request))
    ? null
    : refusal(403, '這個權杖沒有這項權限。');

export function refusalOfPerson(person: PersonRow | undefined, path: string): Refusal | null {
  if (!person) return refusal(401, 'Unauthenticated.');
  if (person.phoneVerificationRequired && !BEFORE_THE_PHONE.test(path))
    return refusal(403, '請先驗證手機號碼。', { code: 'phone_verification_required' });
  return null;
}

/** Linux has no download to update from, so its builds are never outdated. */
export function refusalOfBuild({ settings, address }: Site, headers: IncomingHttpHeaders): Refusal | null {
  const { minimumBuild } = settings;
  const platform = headers['x-client-platform'];
  const isOutdated =
    platform !== undefined && platform !== 'linux' && Number(headers['x-client-build']) < minimumBuild;
  if (!isOutdated) return null;
  return refusal(426, '這個版本已經停止支援，請更新程式。', {
    updateUrl: `${address}/download`,
    minimumBuild,
  });
}
