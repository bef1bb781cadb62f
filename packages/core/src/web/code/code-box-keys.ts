import {
  autocompletion,
  closeBrackets,
  closeBracketsKeymap,
  closeCompletion,
  snippetKeymap,
} from '@codemirror/autocomplete';
import { defaultKeymap } from '@codemirror/commands';
import { indentOnInput, indentUnit } from '@codemirror/language';
import { highlightSelectionMatches, search, searchKeymap } from '@codemirror/search';
import { type Extension, Prec } from '@codemirror/state';
import { keymap, showTooltip, ViewPlugin } from '@codemirror/view';
import { stopImeEscape } from '../keyboard/escape-key';
import { floatingSurfaces } from './floating-surfaces';
import { bracketHighlighting } from './bracket-highlighting';

/** The scripts that come with the program use tabs. With spaces, edited copies would mix both. */
const ONE_TAB = indentUnit.of('\t');

/** Otherwise, pressing Escape to cancel the input of a Chinese word would close the search panel. */
const imeEscapeGuard = ViewPlugin.define(({ dom }) => {
  // oxlint-disable-next-line velmora/page-keys -- Only handles the keys of its own editor.
  dom.addEventListener('keydown', stopImeEscape, true);
  return { destroy: () => dom.removeEventListener('keydown', stopImeEscape, true) };
});

/**
 * After each letter, the editor searches for completions for a moment. Its own handler would use up an Escape then,
 * although no list is open, and the dialog around the editor would not close.
 */
const escapeFromList = Prec.highest(
  keymap.of([
    {
      key: 'Escape',
      run(view) {
        const showsList = view.state.facet(showTooltip).some((tooltip) => tooltip !== null);
        return closeCompletion(view) && showsList;
      },
    },
  ]),
);

/**
 * The keys of a code editor, except for Tab, which moves to the next field like everywhere in a form. Escape is only
 * handled if it closes something in the editor, and otherwise reaches the dialog.
 */
export const editorKeys: Extension = [
  ONE_TAB,
  closeBrackets(),
  bracketHighlighting,
  indentOnInput(),
  escapeFromList,
  // Adds its own keys, which have priority while the list is open.
  autocompletion({ icons: false }),
  // Without this, a snippet from the list would handle Tab and Escape.
  snippetKeymap.of([]),
  search(),
  imeEscapeGuard,
  highlightSelectionMatches(),
  floatingSurfaces,
  keymap.of([...closeBracketsKeymap, ...defaultKeymap, ...searchKeymap]),
];
