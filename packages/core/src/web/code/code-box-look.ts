import type { Extension } from '@codemirror/state';
import { EditorView } from '@codemirror/view';
import { TOKEN_COLOUR_CLASS } from '../../code/token-colours';
import { BOX_CLASS_PLAIN, BOX_FOCUS_INSIDE_CLASS } from '../../form/box-look';
import { CHROME_COLOUR_CLASS, CM_ROW } from './code-box-chrome';
import { PANEL_COLOUR_CLASS } from './floating-surfaces';
import { formBoxRules } from './form-box-rules';

export type CodeBoxSize = 'sm' | 'xs';

/** A row is as high as a line of text, so that a box with eight rows shows eight lines. */
const SIZES = {
  sm: { textClass: 'font-mono text-sm', rowRem: 1.25 },
  xs: { textClass: 'font-mono text-xs', rowRem: 1 },
};

export function sizeOf(size: string | undefined) {
  return size === 'xs' ? SIZES.xs : SIZES.sm;
}

/** The CSS variable with the minimum height of the text. It is a variable because all editors share one theme. */
const CM_BOX_FLOOR = '--cm-box-floor';

export const formBoxTheme: Extension = EditorView.theme(formBoxRules(`var(${CM_BOX_FLOOR}, 1.25rem)`));

/** The classes of the element around a code editor. Combine them with `cn`. */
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
    // The editor scrolls, and not this element, because Page Down uses the height of the scrolling element, and lists
    // may extend beyond the box.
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
