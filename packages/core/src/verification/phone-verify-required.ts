import { isRecord } from '../value/is-record';
import { parsedJson } from '../json/parsed-json';

/**
 * Whether a request was refused because the person's phone number is not verified yet. `body` is the response as a
 * text. The site chooses the form of this refusal. So any field counts whose name or value is a code for it, such as
 * "phone_verification_required", but not a sentence.
 */
export function isPhoneVerifyRequired(status: number, body: string): boolean {
  if (status !== 403) return false;
  const answer = parsedJson(body);
  return isRecord(answer) && Object.entries(answer).flat().some(isPhoneCode);
}

const isPhoneCode = (word: unknown) =>
  typeof word === 'string' && /^\S+$/.test(word) && /phone/i.test(word) && /verif/i.test(word);
