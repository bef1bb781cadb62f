/*
 * Turns a picked credential id and the state of reading the choices into what a select and the
 * lines near it show, once for the mailbox of an agent and once for the account of a tool. Until
 * the read is answered there is no picker, only words about the state of the read. After that, the
 * pick is compared with the choices to tell a valid pick from a missing or dangling one. Both
 * functions only compute a result and keep no state.
 */
import * as v from 'valibot';
import { idAsText, lenientOptional } from '../../../http/endpoint';
import { noneWords, loadedRead, wordsForNoRows } from '../../../async/read';

export const credentialChoiceShape = v.object({ id: idAsText, name: v.string() });

export const accountChoiceShape = v.object({
  ...credentialChoiceShape.entries,
  /** May be "reconnect_needed". */
  status: lenientOptional(v.string()),
});

export type CredentialChoice = v.InferOutput<typeof accountChoiceShape>;

/** The state of reading the credentials that the agent may use. */
export type CredentialChoicesRead =
  | { status: 'loading' | 'forbidden' | 'failed' }
  | { status: 'answered'; choices: readonly CredentialChoice[] };

export interface CredentialPicker {
  value: string | null;
  options: { value: string; label: string }[];
}

export interface MailboxLine {
  kind: 'loading' | 'refused' | 'failed' | 'dangling' | 'unpicked' | 'none';
  words: string;
}

export interface MailboxSlot {
  picker: CredentialPicker | null;
  lines: MailboxLine[];
}

export interface AccountSlot {
  picker: CredentialPicker | null;
  line: { tone: 'muted' | 'warning'; words: string } | null;
  linksToCredentials: boolean;
}

export const GONE_PICK_LABEL = '（這個信箱已經不在清單上）';
export const NO_CREDENTIAL_GRANTED = noneWords(
  '還沒有憑證開放給這個 AI Agent。請憑證的擁有者在憑證的「權限」分頁加上它。',
);

/**
 * The keys that end in "WithPick" are found by name in unreadMailboxLine, so a renamed key has to
 * be changed there too.
 */
const MAILBOX_WORDS = {
  loading: '正在讀取可以用的信箱…',
  refused: '你沒有權限看這個 Agent 可以用哪些信箱。',
  refusedWithPick: '這個 Agent 有設定寄件信箱，但你沒有權限看它是哪一個。',
  failed: '現在讀不到可以用的信箱清單，請重新整理頁面再試。',
  failedWithPick:
    '現在讀不到信箱清單，所以看不出這個 Agent 用的是哪一個。它的設定沒有被動到，請重新整理頁面再試。',
  dangling: '這個信箱已經被刪掉，或是這個 Agent 現在不能用它了，所以它現在寄不了信。請重新挑一個。',
  // oxlint-disable-next-line velmora/none-words-need-read -- this is about the form's own value, which is always known
  unpicked: '還沒有選寄件信箱，所以這個 Agent 現在寄不了信。',
};

/**
 * The first three keys equal the statuses of an unanswered read, because toolAccountSlotOf uses
 * the status itself as the key.
 */
const ACCOUNT_WORDS = {
  loading: '正在讀取可以用的帳號…',
  forbidden: '你沒有權限看這個 Agent 可以用哪些帳號。',
  failed: '現在讀不到可以用的帳號清單，請重新整理頁面再試。',
  dangling: '原本選的帳號已經被刪掉，或是這個 Agent 現在不能用它了。請重新挑一個。',
};

const ACCOUNT_KIND_NAMES = new Map([
  ['github', 'GitHub'],
  ['google', 'Google'],
]);

/**
 * If the mailboxes could not be read there is no select, because an empty one would look as if there were no mailboxes.
 */
export function mailboxSlotOf(value: string, read: CredentialChoicesRead): MailboxSlot {
  // Blank text counts as no pick, and " m1 " matches the choice "m1".
  const pick = value.trim();
  if (read.status !== 'answered')
    return { picker: null, lines: [unreadMailboxLine(read.status, pick !== '')] };

  const options = read.choices.map(({ id, name }) => ({ value: id, label: name }));
  const lines: MailboxLine[] = [];
  if (pick === '') {
    lines.push({ kind: 'unpicked', words: MAILBOX_WORDS.unpicked });
  } else if (!read.choices.some(({ id }) => id === pick)) {
    // The missing id gets an option of its own at the top, so that the select still has an option
    // for its current value.
    options.unshift({ value: pick, label: GONE_PICK_LABEL });
    lines.push({ kind: 'dangling', words: MAILBOX_WORDS.dangling });
  }
  // This line comes in addition to the one above: with no choices, a blank pick gives "unpicked"
  // and "none", and the pick "gone" gives "dangling" and "none".
  const none = wordsForNoRows(loadedRead(read.choices), NO_CREDENTIAL_GRANTED);
  if (none !== null) lines.push({ kind: 'none', words: none });
  return { picker: { value: pick || null, options }, lines };
}

export function toolAccountSlotOf(value: string, kind: string, read: CredentialChoicesRead): AccountSlot {
  if (read.status !== 'answered') {
    const tone = read.status === 'loading' ? 'muted' : 'warning';
    return { picker: null, line: { tone, words: ACCOUNT_WORDS[read.status] }, linksToCredentials: false };
  }
  // A kind without an entry in the map is shown as it is.
  const none = noneWords(`還沒有 ${ACCOUNT_KIND_NAMES.get(kind) ?? kind} 帳號開放給這個 AI Agent。`);
  const words = wordsForNoRows(loadedRead(read.choices), none);
  // With a pick but no choices the code goes on, so the result is a picker without options and the
  // dangling warning instead of the link to the credentials.
  if (words !== null && value === '') {
    return { picker: null, line: { tone: 'warning', words }, linksToCredentials: true };
  }
  const options = read.choices.map(({ id, name, status }) => ({
    value: id,
    label: status === 'reconnect_needed' ? `${name}（需要重新連結）` : name,
  }));
  // Unlike the mailbox, the value is not trimmed, and a dangling account gets no option of its
  // own.
  const dangles = value !== '' && !read.choices.some(({ id }) => id === value);
  return {
    picker: { value: value || null, options },
    line: dangles ? { tone: 'warning', words: ACCOUNT_WORDS.dangling } : null,
    linksToCredentials: false,
  };
}

function unreadMailboxLine(status: 'loading' | 'forbidden' | 'failed', isPicked: boolean): MailboxLine {
  if (status === 'loading') return { kind: 'loading', words: MAILBOX_WORDS.loading };
  const kind = status === 'forbidden' ? 'refused' : 'failed';
  // For example, "forbidden" with a pick reads the words under "refusedWithPick", but the kind of
  // the line stays "refused".
  return { kind, words: MAILBOX_WORDS[isPicked ? (`${kind}WithPick` as const) : kind] };
}
