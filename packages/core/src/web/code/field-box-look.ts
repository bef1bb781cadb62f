import type { Extension } from '@codemirror/state';
import { Decoration, EditorView, MatchDecorator, ViewPlugin, type ViewUpdate } from '@codemirror/view';
import { DROP_CURSOR_RULES } from './drop-cursor';
import { formBoxRules } from './form-box-rules';

/** A piece of an expression. Braces behind a backslash are meant as braces. */
const braces = new MatchDecorator({
  regexp: /(?<!\\)\{\{.*?\}\}/g,
  decoration: Decoration.mark({ class: 'cm-expression' }),
});

export const highlightBraces: Extension = ViewPlugin.define(
  (editor) => {
    const painting = {
      marks: braces.createDeco(editor),
      update(update: ViewUpdate) {
        painting.marks = braces.updateDeco(update, painting.marks);
      },
    };
    return painting;
  },
  { decorations: (painting) => painting.marks },
);

export const looksLikeTheField: Extension = EditorView.theme({
  ...formBoxRules('var(--field-box-floor)'),
  ...DROP_CURSOR_RULES,
  '.cm-expression': {
    borderRadius: '0.25rem',
    backgroundColor: 'var(--cm-expression-wash)',
    color: 'var(--cm-expression)',
    fontWeight: '500',
  },
});

/**
 * The box of a field that may hold an expression: it looks like a text box, with its `{{ }}` pieces painted. The
 * element around it sets `--field-box-floor`, the least height of the text, and the colours of the pieces,
 * `--cm-expression` and `--cm-expression-wash`.
 */
export const FIELD_BOX_EXTENSIONS: readonly Extension[] = [highlightBraces, looksLikeTheField];
