import { BOX_PADDING_CSS, BOX_PADDING_Y_CSS } from '../../form/box-look';

/**
 * Styles that remove the editor's own look, so that it looks like the form control around it. `floor` is the minimum
 * height of the text.
 */
export function formBoxRules(floor: string) {
  return {
    '&': {
      fontSize: 'inherit',
      fontFamily: 'inherit',
      color: 'inherit',
      backgroundColor: 'transparent',
      // Allows the text to scroll when the surrounding element cannot grow any further.
      minHeight: '0',
    },
    // With reduced motion, the page gives every element a very short transition. The editor would measure its lines at
    // the beginning of the transition, and the line numbers would be in the wrong place.
    '&, & *': { transitionProperty: 'none' },
    '&.cm-focused': { outline: 'none' },
    '.cm-scroller': { fontFamily: 'inherit', lineHeight: 'inherit' },
    // Padding and minimum height are set on the element that handles clicks. Otherwise, clicking there would not set
    // the caret.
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
