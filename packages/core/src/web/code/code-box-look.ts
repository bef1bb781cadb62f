import type { Extension } from '@codemirror/state';
import { EditorView } from '@codemirror/view';
import { TOKEN_COLOUR_CLASS } from '../../code/token-colours';
import { BOX_CLASS_PLAIN, BOX_FOCUS_INSIDE_CLASS } from '../../form/box-look';
import { CHROME_COLOUR_CLASS, CM_ROW } from './code-box-chrome';
import { PANEL_COLOUR_CLASS } from './floating-surfaces';
import { formBoxRules } from './form-box-rules';

export type CodeBoxSize = 'sm' | 'xs';

/** A row is as tall as a line of its text, so that a box of eight rows shows eight lines. */
const SIZES = {
  sm: { textClass: 'font-mono text-sm', rowRem: 1.25 },
  xs: { textClass: 'font-mono text-xs', rowRem: 1 },
};

export function sizeOf(size: string | undefined) {
  return size === 'xs' ? SIZES.xs : SIZES.sm;
}

/** How tall the text is at least. A style variable, since a theme is one sheet for all boxes. */
const CM_BOX_FLOOR = '--cm-box-floor';

export const looksLikeABox: Extension = EditorView.theme(formBoxRules(`var(${CM_BOX_FLOOR}, 1.25rem)`));

/** The look of the element around a code box's editor, to be joined by `cn`. */
export function codeBoxClass({
  size,
  disabled = false,
  readOnly = false,
}: {
  size?: CodeBoxSize;
  disabled?: boolean;
  readOnly?: boolean;
}): (string | false)[] {
  return [
    BOX_CLASS_PLAIN,
    // The editor scrolls, not this element: it moves a page by the height of what it scrolls, and its lists may
    // stand out of the box.
    'flex max-h-96 flex-col',
    sizeOf(size).textClass,
    TOKEN_COLOUR_CLASS,
    CHROME_COLOUR_CLASS,
    PANEL_COLOUR_CLASS,
    readOnly && 'border-line',
    disabled && 'cursor-not-allowed opacity-60',
    !disabled && !readOnly && BOX_FOCUS_INSIDE_CLASS,
  ];
}

export function codeBoxVars({
  rows,
  size,
}: {
  rows: number;
  size?: CodeBoxSize;
}): Record<`--${string}`, string> {
  const { rowRem } = sizeOf(size);
  return { [CM_BOX_FLOOR]: `${rows * rowRem}rem`, [CM_ROW]: `${rowRem}rem` };
}
