import type { SignedRequest } from '@velmora/core/platform/signed-request';
import { isRecord } from '../../shared/is-record';
import { type FileMenuItem, isFileMenuItem } from '../../shared/page-menu-actions';
import {
  type ButtonBox,
  isTitleBarMenuKind,
  type TitleBar,
  type TitleBarMenuKind,
} from '../../shared/title-bar-menus';
import type { FindDirection } from '../../shared/velmora-desktop';

/*
 * Checks of the arguments that pages send. Each returns the value in the shape that the request's handler expects.
 * For any other value it throws, and the handler does not run.
 */

export function textOf(value: unknown): string {
  if (typeof value !== 'string') throw new TypeError('The bridge takes a text here.');
  return value;
}

/** Returns the named fields of a record, which must all be texts. */
export function textsOf<Name extends string>(value: unknown, names: readonly Name[]): Record<Name, string> {
  const fields = isRecord(value) ? value : {};
  return Object.fromEntries(names.map((name) => [name, textOf(fields[name])])) as Record<Name, string>;
}

/** Only checks that the request is a text. The runner checks its content. */
export const signedRequestOf = (value: unknown): SignedRequest => textOf(value);

export const siteFileOf = (value: unknown) => textsOf(value, ['address', 'name']);

export function wordsToFind(value: unknown): { text: string; direction: FindDirection } {
  const { text, direction } = textsOf(value, ['text', 'direction']);
  if (direction !== 'next' && direction !== 'previous') {
    throw new TypeError('The bridge takes words and a direction here.');
  }
  return { text, direction };
}

export function fileMenuActionsOf(value: unknown): FileMenuItem[] {
  if (!Array.isArray(value) || !value.every(isFileMenuItem)) {
    throw new TypeError("The bridge takes the File Menu's items here.");
  }
  return [...value];
}

export function menuOnBar(value: unknown): { kind: TitleBarMenuKind; bar: TitleBar } {
  const { kind, bar } = isRecord(value) ? value : {};
  const { buttons, actions } = isRecord(bar) ? bar : {};
  const placed = isRecord(buttons) ? Object.entries(buttons) : null;
  if (
    !isTitleBarMenuKind(kind) ||
    !placed?.every(([name, box]) => isTitleBarMenuKind(name) && isButtonBox(box)) ||
    !Array.isArray(actions) ||
    !actions.every(isFileMenuItem)
  ) {
    throw new TypeError('The bridge takes a menu and the Title Bar here.');
  }
  return { kind, bar: { buttons: Object.fromEntries(placed), actions: [...actions] } };
}

/** Far larger than any window, and far smaller than the coordinates that Electron refuses for a menu. */
const MOST_PIXELS = 100_000;

const isButtonBox = (value: unknown): value is ButtonBox =>
  isRecord(value) &&
  [value.x, value.y, value.width, value.height].every(
    (length) => typeof length === 'number' && Math.abs(length) <= MOST_PIXELS,
  );

/** A conversation, and one of its tabs if the page names one. */
export function conversationTabOf(value: unknown): { conversationId: string; tabId?: string } {
  const namesTab = isRecord(value) && value.tabId !== undefined;
  return textsOf(value, namesTab ? ['conversationId', 'tabId'] : ['conversationId']);
}
