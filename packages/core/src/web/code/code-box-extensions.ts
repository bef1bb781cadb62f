import { javascript } from '@codemirror/lang-javascript';
import { json } from '@codemirror/lang-json';
import { EditorState, type Extension } from '@codemirror/state';
import { EditorView } from '@codemirror/view';
import { paintsTheTokens } from '../../code/paints-the-tokens';
import { looksLikeAnEditor, looksLikeAnEditorForReading } from './code-box-chrome';
import { takesTheOrdinaryKeys } from './code-box-keys';
import { looksLikeABox } from './code-box-look';
import { formulaLanguage } from './formula-language';

/** The languages that a box can name, and what each brings. */
const LANGUAGES: ReadonlyMap<unknown, readonly Extension[]> = new Map([
  ['javascript', [javascript()]],
  ['json', [json()]],
  ['formula', [formulaLanguage]],
]);

/** The name may come from the site: one that this program does not know gives a plain box. */
export function parserFor(language: unknown): readonly Extension[] {
  return LANGUAGES.get(language) ?? [];
}

export interface CodeBoxSetUp {
  language?: unknown;
  readOnly?: boolean;
  ariaLabel?: string;
  extensions?: readonly Extension[];
  /** Where it is not given, a box for writing has a lit line, and one for reading none. */
  litLine?: boolean;
}

/**
 * All that a code box is built with. Of two that answer the same key the earlier one is asked first, so the host's
 * own stand ahead of the box's. Each is built once: the page keeps the style sheet of every theme ever made.
 */
export function codeBoxExtensions({
  language,
  readOnly,
  ariaLabel,
  extensions = [],
  litLine = readOnly !== true,
}: CodeBoxSetUp): Extension[] {
  return [
    looksLikeABox,
    ...extensions,
    ...parserFor(language),
    paintsTheTokens,
    litLine ? looksLikeAnEditor : looksLikeAnEditorForReading,
    takesTheOrdinaryKeys,
    readOnly === true ? EditorState.readOnly.of(true) : [],
    ariaLabel ? EditorView.contentAttributes.of({ 'aria-label': ariaLabel }) : [],
  ];
}
