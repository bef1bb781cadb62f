import { foldGutter } from '@codemirror/language';
import { EditorState, type Extension } from '@codemirror/state';
import { EditorView, highlightActiveLine, highlightActiveLineGutter, lineNumbers } from '@codemirror/view';
import { colourClass } from '../../code/token-colours';
import { BOX_PADDING_X_CSS } from '../../form/box-look';
import { icons } from '../../look/icons';

/**
 * The CSS variable with the height of a row, set on the wrapper of the editor. It must be a length, because with a
 * ratio each element calculates its own height, and lines with Chinese characters would not match their numbers.
 */
export const CM_ROW = '--cm-row';
const ROW = `var(${CM_ROW}, 1.25rem)`;

export const CHROME_COLOUR_CLASS = colourClass([
  {
    light: '[--cm-gutter-line:var(--color-gray-300)]',
    dark: 'dark:[--cm-gutter-line:var(--color-line)]',
  },
  {
    light: '[--cm-gutter-ink:var(--color-gray-400)]',
    dark: 'dark:[--cm-gutter-ink:var(--color-muted)]',
  },
  {
    light: '[--cm-gutter-hover:var(--color-gray-800)]',
    dark: 'dark:[--cm-gutter-hover:var(--color-ink)]',
  },
  {
    light: '[--cm-lit-line:var(--color-gray-50)]',
    dark: 'dark:[--cm-lit-line:var(--color-surface)]',
  },
]);

export const chromeTheme: Extension = EditorView.theme({
  '.cm-content, .cm-gutters, .cm-gutterElement, .cm-line': { lineHeight: ROW },
  '.cm-gutters': {
    backgroundColor: 'transparent',
    color: 'var(--cm-gutter-ink)',
    border: 'none',
    borderRight: '1px solid var(--cm-gutter-line)',
    // The line numbers reach to the bottom of the box, even beside a short text.
    alignSelf: 'stretch',
    height: 'auto',
  },
  '.cm-lineNumbers .cm-gutterElement': { padding: '0 0.5rem 0 0.25rem' },
  '.cm-foldGutter .cm-gutterElement': { cursor: 'pointer', padding: '0 0.125rem' },
  '.cm-foldGutter .cm-gutterElement:hover': { color: 'var(--cm-gutter-hover)' },
  '.cm-foldMark': {
    display: 'flex',
    alignItems: 'center',
    height: ROW,
    fontSize: '0.75rem',
    lineHeight: '0',
  },
  '.cm-activeLine, .cm-activeLineGutter': { backgroundColor: 'var(--cm-lit-line)' },
  // The highlight of the current line extends over the padding to the line number.
  '.cm-activeLine': {
    boxShadow: `-${BOX_PADDING_X_CSS} 0 var(--cm-lit-line), ${BOX_PADDING_X_CSS} 0 var(--cm-lit-line)`,
  },
  '.cm-foldPlaceholder': {
    margin: '0 0.25rem',
    padding: '0 0.25rem',
    border: '1px solid var(--cm-gutter-line)',
    borderRadius: '0.25rem',
    backgroundColor: 'transparent',
    color: 'var(--cm-gutter-ink)',
  },
});

const WORDS = { fold: '摺疊', unfold: '展開', folded: '已摺疊的內容' };

export function foldMark(open: boolean): HTMLElement {
  const mark = document.createElement('span');
  mark.className = 'cm-foldMark';
  mark.title = open ? WORDS.fold : WORDS.unfold;
  mark.innerHTML = open ? icons.chevronDown : icons.chevronRight;
  return mark;
}

const numbersAndFolds: Extension = [
  lineNumbers(),
  foldGutter({ markerDOM: foldMark }),
  // The editor's texts for a collapsed block.
  EditorState.phrases.of({ unfold: WORDS.unfold, 'folded code': WORDS.folded }),
];

export const editorChrome: Extension = [
  numbersAndFolds,
  highlightActiveLine(),
  highlightActiveLineGutter(),
  chromeTheme,
];

/** For code that cannot be edited. It highlights no current line, because there is no caret. */
export const readOnlyEditorChrome: Extension = [numbersAndFolds, chromeTheme];
