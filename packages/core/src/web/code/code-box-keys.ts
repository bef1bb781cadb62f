import { autocompletion, closeBrackets, closeBracketsKeymap, snippetKeymap } from '@codemirror/autocomplete';
import { defaultKeymap } from '@codemirror/commands';
import { indentOnInput, indentUnit } from '@codemirror/language';
import { highlightSelectionMatches, search, searchKeymap } from '@codemirror/search';
import type { Extension } from '@codemirror/state';
import { keymap, ViewPlugin } from '@codemirror/view';
import { stopImeEscape } from '../keyboard/escape-capture';
import { floatingSurfaces } from './floating-surfaces';
import { litBrackets } from './lit-brackets';

/** As in the scripts that the program brings along: with spaces, every edited copy would mix the two. */
const ONE_TAB = indentUnit.of('\t');

/** The search panel would close on the Escape that drops half-typed words in its fields. */
const leavesEscapeToInputMethods = ViewPlugin.define(({ dom }) => {
  // oxlint-disable-next-line velmora/page-keys -- Only the keys of its own box.
  dom.addEventListener('keydown', stopImeEscape, true);
  return { destroy: () => dom.removeEventListener('keydown', stopImeEscape, true) };
});

/**
 * The keys of a code editor, but for Tab, which leaves the box as it leaves every field: a form is walked through
 * with it. Escape is taken only where it closes something of the box, and goes on to the dialog otherwise.
 */
export const takesTheOrdinaryKeys: Extension = [
  ONE_TAB,
  closeBrackets(),
  litBrackets,
  indentOnInput(),
  // Its keys come with it, ahead of all others while the list is open.
  autocompletion({ icons: false }),
  // Without this, a snippet that was picked from the list would take over Tab and Escape.
  snippetKeymap.of([]),
  search(),
  leavesEscapeToInputMethods,
  highlightSelectionMatches(),
  floatingSurfaces,
  keymap.of([...closeBracketsKeymap, ...defaultKeymap, ...searchKeymap]),
];
