/*
 * Keeps a separate clipboard for each conversation, recognises the key combinations that use it,
 * and carries out the copy, cut or paste on the focused element. A copy or cut takes the selection
 * from the page and stores it only after the checks for length and secrets. A paste reads that
 * store, offers the data to the page as an event, and inserts the plain text if the page did not
 * take it.
 */
import type { PageDriver } from '../tab-page/page-driver';
import { type CopiedData, MOST_CHARACTERS, TAKE_SELECTION } from '../tab-page/persons-clipboard';
import { pageMask } from '../page-reading/mask-secrets';
import { elementCaller } from '../tab-page/page-elements';
import { type ActAnswer, ACTED, SECRET_FIELD } from './acting-page';
import type { FocusedElement } from './focused-element';
import { type KeyCombination, MODIFIER_BITS, NAMED_KEYS, press } from './keys';
import { TAKES_TEXT } from './typing-focus';

/**
 * What the agent of one conversation has copied. The computer's clipboard is the person's: it may hold a password, and
 * any page could read what is pasted into it. So the agent's copies and pastes never touch it.
 */
export interface AgentClipboard {
  read(): CopiedData | null;
  write(data: CopiedData): void;
}

export type ClipboardWork = 'copy' | 'cut' | 'paste';

const MOST_CONVERSATIONS = 20;

export function createAgentClipboards(): (conversationId: string) => AgentClipboard {
  /** The most recent copy is the last. */
  const copies = new Map<string, CopiedData>();
  return (conversationId) => ({
    read: () => copies.get(conversationId) ?? null,
    write(data) {
      // `set` on an existing key would keep its old place in the Map, so the entry is removed
      // first to become the last.
      copies.delete(conversationId);
      copies.set(conversationId, data);
      // The first key is the one written longest ago, as reading does not renew it. A 21st
      // conversation pushes it out.
      const [oldest] = copies.keys();
      if (copies.size > MOST_CONVERSATIONS) copies.delete(oldest!);
    },
  });
}

/** The combinations with which Chrome copies, cuts and pastes on any system. */
export function clipboardWorkOf({ key, modifiers }: KeyCombination): ClipboardWork | null {
  const { ctrl, meta, shift } = MODIFIER_BITS;
  if (key === NAMED_KEYS.delete) return modifiers === shift ? 'cut' : null;
  const isShortcut = modifiers === ctrl || modifiers === meta;
  const letter = key.key.toLowerCase();
  // Modifiers must match exactly: Ctrl+Shift+V pastes, but Ctrl+Shift+C gives null.
  if (letter === 'v')
    return isShortcut || modifiers === (ctrl | shift) || modifiers === (meta | shift) ? 'paste' : null;
  if (!isShortcut) return null;
  return letter === 'c' ? 'copy' : letter === 'x' ? 'cut' : null;
}

/** Returns whether the page has inserted the data itself. */
export const PASTE = `function (data) {
  const clipboardData = new DataTransfer();
  for (const [type, text] of Object.entries(data)) clipboardData.setData(type, text);
  const event = new ClipboardEvent('paste', { clipboardData, bubbles: true, cancelable: true, composed: true });
  return !this.dispatchEvent(event);
}`;
const MAY_INSERT = `function () { return this.matches(':focus') && (${TAKES_TEXT}).call(this); }`;

export async function workWithClipboard(
  driver: PageDriver,
  focused: FocusedElement | null,
  work: ClipboardWork,
  clipboard: AgentClipboard,
): Promise<ActAnswer> {
  if (!focused) throw new Error('Nothing on the page has the focus.');
  const call = await elementCaller(driver, focused.frameId, focused.backendNodeId);
  if (work === 'paste') {
    const data = clipboard.read();
    if (!data) throw new Error('There is nothing to paste. Only what the agent copied can be pasted.');
    const text = data['text/plain'];
    // A page that handles the event cancels it, and a second insertion would double the text. The
    // focus is checked only afterwards, since a handler may have moved it.
    if ((await call(PASTE, { value: data })) !== true && text && (await call(MAY_INSERT)) === true)
      await driver.send('Input.insertText', { text });
    return ACTED;
  }

  const copied = (await call(TAKE_SELECTION, { value: work }, { value: MOST_CHARACTERS })) as {
    data: CopiedData;
    length: number;
    isUnhandled: boolean;
  };
  if (copied.length === 0) throw new Error('Nothing is selected, so nothing was copied.');
  if (copied.length > MOST_CHARACTERS) throw new Error('The selection is too long to be copied.');
  const mask = await pageMask(driver);
  // A text that masking would change holds a secret. This check comes before the write and the
  // Backspace, so a refused selection is neither stored nor deleted here.
  if (Object.values(copied.data).some((text) => mask(text) !== text)) return SECRET_FIELD;
  clipboard.write(copied.data);
  if (work === 'cut' && copied.isUnhandled) await press(driver, NAMED_KEYS.backspace);
  return ACTED;
}
