import { HighlightStyle, syntaxHighlighting } from '@codemirror/language';
import type { Extension } from '@codemirror/state';
import { EditorView } from '@codemirror/view';
import { classOf, TOKEN_COLOURS } from './token-colours';

const paintRules = Object.fromEntries(
  TOKEN_COLOURS.map((colour) => [
    `.${classOf(colour)}`,
    { color: `var(${colour.variable})`, ...(colour.italic && { fontStyle: 'italic' }) },
  ]),
);

/** Colours the tokens in a code box: a class for each token, and the styles of these classes. */
export const tokenColouring: Extension = [
  syntaxHighlighting(
    HighlightStyle.define(TOKEN_COLOURS.map((colour) => ({ tag: colour.tags, class: classOf(colour) }))),
  ),
  EditorView.theme(paintRules),
];
