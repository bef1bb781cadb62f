import { isRecord } from '../value/is-record';
import { parsedJson } from '../json/parsed-json';

/** Whether an answer, its body given as text, refuses a person whose phone is not verified yet. */
export function isPhoneVerifyRequired(status: number, body: string): boolean {
  if (status !== 403) return false;
  const answer = parsedJson(body);
  return isRecord(answer) && answer.code === 'phone_verification_required';
}
