/*
 * Supports the step in which a member's items go to somebody else before that member leaves or is
 * removed. The owned work can come from a list already read or from the site's refusal;
 * handOverFor turns it into the state of the dialog. The other functions supply the possible
 * receivers, the lines and the failure text.
 */
import * as v from 'valibot';
import type { PickerOption } from '../../../form/picker-option';
import { errorMessage, NO_RESPONSE_WORDS } from '../../../http/failure-lines';
import { failureOf, mayHaveBeenDone } from '../../../http/request-failures';
import { rowsOf } from '../../../http/endpoint';
import type { RemovalMode } from './member-list';
import { ownedWorkShape, type OwnedWorkCount, type ProjectMember } from './member-requests';

/** A member who must transfer what they own before they can leave or be removed. */
export interface HandOver {
  memberId: string;
  mode: RemovalMode;
  ownedWork: OwnedWorkCount[];
}

/** Null if the member owns nothing. */
export const handOverFor = (
  memberId: string,
  mode: RemovalMode,
  ownedWork: OwnedWorkCount[],
): HandOver | null => (ownedWork.length > 0 ? { memberId, mode, ownedWork } : null);

/** What the member owns, from the site's refusal to remove them. Null for any other failure. */
export function ownedWorkOfRefusal(error: unknown): OwnedWorkCount[] | null {
  const failure = failureOf(error);
  // Only a conflict response can carry the list of owned items.
  if (failure?.status !== 409) return null;
  // A 409 can have other causes, so the body is checked; if it does not fit, the result is null
  // and the error can be treated as an ordinary failure.
  const work = v.safeParse(rowsOf(ownedWorkShape), failure.body?.owned_work);
  return work.success ? work.output : null;
}

/**
 * Leaves out the departing member, who cannot be their own receiver. In a project with one member
 * the list is empty.
 */
export const receiversOf = (members: readonly ProjectMember[], memberId: string): PickerOption[] =>
  members
    .filter(({ id }) => id !== memberId)
    .map(({ id, name, email }) => ({ value: id, label: name, hint: email }));

export function handOverFailureText(error: unknown): string {
  // Checked first, because 轉讓失敗 would be wrong if the transfer may already have taken place.
  if (mayHaveBeenDone(error)) return NO_RESPONSE_WORDS;
  // The empty fallback shows whether there is a reason at all; without one, the text ends before
  // the colon.
  const reason = errorMessage(error, '');
  return reason ? `轉讓失敗：${reason}` : '轉讓失敗';
}

export const ownedWorkLine = ({ label, count }: OwnedWorkCount): string => `${label}：${count}`;

export const HAND_OVER_RECEIVER_LABEL = '轉讓給';

/**
 * Keyed by RemovalMode, so a new mode does not compile until it has all four texts.
 */
export const HAND_OVER_WORDS: Record<RemovalMode, Record<'title' | 'lead' | 'after' | 'confirm', string>> = {
  leave: {
    title: '離開專案前，先轉讓你的物件',
    lead: '你還擁有這個專案的下列物件。要離開專案，必須把它們全部轉讓給專案裡的另一位成員。',
    after: '轉讓後，你對這些物件不再有任何權限。',
    confirm: '轉讓並離開',
  },
  remove: {
    title: '移除成員前，先轉讓這位成員的物件',
    lead: '這位成員還擁有這個專案的下列物件。要移除這位成員，必須把它們全部轉讓給專案裡的另一位成員。',
    after: '轉讓後，這位成員對這些物件不再有任何權限。',
    confirm: '轉讓並移除',
  },
};
