import { BOX_PADDING_CSS, BOX_PADDING_Y_CSS } from '../../form/box-look';

/**
 * The rules that make an editor pass for a form box: its own dressing goes, and the look of the element around it
 * shows. `floor` is the least height of the text.
 */
export function formBoxRules(floor: string) {
  return {
    '&': {
      fontSize: 'inherit',
      fontFamily: 'inherit',
      color: 'inherit',
      backgroundColor: 'transparent',
      // Lets the text scroll once the element around it cannot grow further.
      minHeight: '0',
    },
    // With reduced motion the page gives every element a transition, if a short one. The editor would measure
    // its lines at the start of it, and the numbers would stand beside the wrong ones.
    '&, & *': { transitionProperty: 'none' },
    '&.cm-focused': { outline: 'none' },
    '.cm-scroller': { fontFamily: 'inherit', lineHeight: 'inherit' },
    // Inner room and floor belong to what takes a click: around it they would be a margin that takes no caret.
    '.cm-content': {
      padding: BOX_PADDING_CSS,
      fontFamily: 'inherit',
      caretColor: 'currentColor',
      minHeight: `calc(${floor} + 2 * ${BOX_PADDING_Y_CSS})`,
    },
    '.cm-line': { padding: '0' },
    '.cm-placeholder': { color: 'var(--color-muted)' },
  };
}
