import { javascript } from '@codemirror/lang-javascript';
import { json } from '@codemirror/lang-json';
import { EditorState, type Extension } from '@codemirror/state';
import { EditorView } from '@codemirror/view';
import { tokenColouring } from '../../code/token-colouring';
import { editorChrome, readOnlyEditorChrome } from './code-box-chrome';
import { editorKeys } from './code-box-keys';
import { formBoxTheme } from './code-box-look';
import { formulaLanguage } from './formula-language';

/** The supported languages and their extensions. */
const LANGUAGES: ReadonlyMap<unknown, readonly Extension[]> = new Map([
  ['javascript', [javascript()]],
  ['json', [json()]],
  ['formula', [formulaLanguage]],
]);

/** The name may come from the site. For an unknown one, the text is shown without colours. */
export function parserFor(language: unknown): readonly Extension[] {
  return LANGUAGES.get(language) ?? [];
}

export interface CodeBoxSetUp {
  language?: unknown;
  readOnly?: boolean;
  ariaLabel?: string;
  extensions?: readonly Extension[];
  /** Whether the current line is highlighted. By default only in an editor that can be changed. */
  highlightsLine?: boolean;
}

/**
 * All extensions of a code editor. If two handle the same key the earlier one has priority, so those of the caller come
 * first. The themes are created once, because the page keeps the styles of every theme for ever.
 */
export function codeBoxExtensions({
  language,
  readOnly,
  ariaLabel,
  extensions = [],
  highlightsLine = readOnly !== true,
}: CodeBoxSetUp): Extension[] {
  return [
    formBoxTheme,
    ...extensions,
    ...parserFor(language),
    tokenColouring,
    highlightsLine ? editorChrome : readOnlyEditorChrome,
    editorKeys,
    readOnly === true ? EditorState.readOnly.of(true) : [],
    ariaLabel ? EditorView.contentAttributes.of({ 'aria-label': ariaLabel }) : [],
  ];
}
