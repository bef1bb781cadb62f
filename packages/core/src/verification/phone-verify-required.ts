import { isRecord } from '../value/is-record';
import { parsedJson } from '../json/parsed-json';

/**
 * Whether a request was refused because the person's phone number is not verified yet. `body` is the response as a
 * text.
 */
export function isPhoneVerifyRequired(status: number, body: string): boolean {
  if (status !== 403) return false;
  const answer = parsedJson(body);
  return isRecord(answer) && answer.code === 'phone_verification_required';
}
