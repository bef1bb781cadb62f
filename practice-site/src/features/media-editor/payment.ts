import { invalid, refusal } from '../../kit/refusal';
import type { Site } from '../../kit/site';
import type { PersonRow } from '../../shared/people';
import { allowanceOf } from '../usage/allowance';
import { usableCredentialsOf } from './credentials';

/** A prompt with this word gives no picture and no clip, and costs nothing. */
export const FAILING_WORD = '做不出來';

export interface MakePayment {
  /** In thousandths of a point. */
  points: number;
  /** The message for a person who has too few points. */
  tooFewWords: string;
  /** The kind of the keys that can pay for this model in place of points. */
  credentialKind: string | undefined;
  credentialId: string | undefined;
}

/** What to charge, or null if a key pays. Ends the request with a 422 if it cannot be paid. */
export function chargeOfMake(
  site: Site,
  person: PersonRow,
  { points, tooFewWords, credentialKind, credentialId }: MakePayment,
): number | null {
  if (credentialId !== undefined) {
    const isUsable = usableCredentialsOf(site, person.id).some(
      ({ id, kind }) => id === credentialId && kind === credentialKind,
    );
    if (!isUsable) throw invalid({ credential_id: ['找不到這把金鑰。'] });
    return null;
  }
  const { week, month } = allowanceOf(site, person);
  if ([week, month].some(({ used, limit }) => used + points > limit)) throw refusal(422, tooFewWords);
  return points;
}
