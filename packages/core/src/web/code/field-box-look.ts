import type { Extension } from '@codemirror/state';
import { Decoration, EditorView, MatchDecorator, ViewPlugin, type ViewUpdate } from '@codemirror/view';
import { DROP_CURSOR_RULES } from './drop-cursor';
import { formBoxRules } from './form-box-rules';

/** Finds each `{{ }}` of an Expression. Braces after a backslash are normal text. */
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

export const fieldBoxTheme: Extension = EditorView.theme({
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
 * The look of a field that may contain an Expression: a text box in which each `{{ }}` is coloured. The element around
 * it must set the CSS variables `--field-box-floor` (the minimum height of the text), `--cm-expression` and
 * `--cm-expression-wash` (the colours of a `{{ }}`).
 */
export const FIELD_BOX_EXTENSIONS: readonly Extension[] = [highlightBraces, fieldBoxTheme];
