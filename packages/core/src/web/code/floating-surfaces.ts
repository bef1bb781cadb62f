import type { Extension } from '@codemirror/state';
import { EditorView } from '@codemirror/view';
import { colourClass } from '../../code/token-colours';

export const PANEL_COLOUR_CLASS = colourClass([
  { light: '[--cm-panel:#fff]', dark: 'dark:[--cm-panel:var(--color-surface-2)]' },
  {
    light: '[--cm-panel-line:var(--color-gray-300)]',
    dark: 'dark:[--cm-panel-line:var(--color-line)]',
  },
  { light: '[--cm-panel-ink:var(--color-gray-800)]', dark: 'dark:[--cm-panel-ink:var(--color-ink)]' },
  {
    light: '[--cm-panel-pick:var(--color-primary-600)]',
    dark: 'dark:[--cm-panel-pick:var(--color-primary-700)]',
  },
  {
    light: '[--cm-bracket-lit:var(--color-gray-200)]',
    dark: 'dark:[--cm-bracket-lit:var(--color-surface-2)]',
  },
  {
    light: '[--cm-found:var(--color-amber-100)]',
    dark: 'dark:[--cm-found:var(--color-petal-orange-deep)]',
  },
]);

const LINE = '1px solid var(--cm-panel-line)';

/**
 * The look of the completion list, the search panel, and the marks of brackets and search results. The editor's default
 * colours are meant for a white page. Some have long selectors, which are repeated here because they would otherwise
 * have priority.
 */
export const floatingSurfaces: Extension = EditorView.theme({
  '.cm-tooltip': {
    overflow: 'hidden',
    border: LINE,
    borderRadius: '0.375rem',
    backgroundColor: 'var(--cm-panel)',
    color: 'var(--cm-panel-ink)',
    boxShadow: 'var(--shadow-lg)',
  },
  '.cm-tooltip.cm-tooltip-autocomplete > ul': { fontFamily: 'inherit' },
  '.cm-tooltip.cm-tooltip-autocomplete > ul > li': { padding: '0.125rem 0.5rem' },
  '.cm-completionDetail': { fontStyle: 'normal', fontSize: '0.75rem' },
  '.cm-tooltip-autocomplete ul li[aria-selected]': {
    backgroundColor: 'var(--cm-panel-pick)',
    color: '#fff',
  },
  '.cm-panels': {
    // Below the text, because the editor would otherwise keep it at the edge of the window, where it covers a short
    // text.
    position: 'static',
    border: 'none',
    backgroundColor: 'var(--cm-panel)',
    color: 'var(--cm-panel-ink)',
    fontFamily: 'var(--font-sans)',
  },
  '.cm-panel.cm-search label': { display: 'inline-flex', alignItems: 'center', fontSize: '0.75rem' },
  '.cm-panels.cm-panels-top': { borderBottom: LINE },
  '.cm-panels.cm-panels-bottom': { borderTop: LINE, borderRadius: '0 0 0.3125rem 0.3125rem' },
  '.cm-textfield, .cm-button, .cm-button:active': {
    padding: '0.125rem 0.5rem',
    border: LINE,
    borderRadius: '0.25rem',
    backgroundColor: 'transparent',
    backgroundImage: 'none',
    color: 'inherit',
    fontSize: '0.75rem',
  },
  '.cm-textfield:focus': {
    borderColor: 'var(--color-primary)',
    outline: '1px solid var(--color-primary)',
    outlineOffset: '0',
  },
  '&.cm-focused .cm-matchingBracket': {
    outline: LINE,
    backgroundColor: 'var(--cm-bracket-lit)',
  },
  '&.cm-focused .cm-nonmatchingBracket': { backgroundColor: 'transparent' },
  // The colour of the token is set on an element within the mark.
  '&.cm-focused .cm-nonmatchingBracket, &.cm-focused .cm-nonmatchingBracket span': {
    color: 'var(--color-red-500)',
  },
  '.cm-searchMatch, .cm-searchMatch-selected': { backgroundColor: 'var(--cm-found)' },
  '.cm-searchMatch-selected': { outline: '1px solid var(--cm-panel-pick)' },
  '.cm-selectionMatch, .cm-snippetField': { backgroundColor: 'var(--cm-bracket-lit)' },
});
