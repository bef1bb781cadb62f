import { bracketMatching, language, syntaxTreeAvailable } from '@codemirror/language';
import type { Extension } from '@codemirror/state';
import { Decoration } from '@codemirror/view';

const MATCHING = Decoration.mark({ class: 'cm-matchingBracket' });
const ALONE = Decoration.mark({ class: 'cm-nonmatchingBracket' });

/** Lights the pair of the bracket at the caret, and marks one without a partner. */
export const litBrackets: Extension = bracketMatching({
  renderMatch({ matched, start, end }, state) {
    // After a long paste the text is still being parsed, and good brackets would stay marked as wrong.
    if (!matched && state.facet(language) && !syntaxTreeAvailable(state)) return [];
    const look = matched ? MATCHING : ALONE;
    return [start, end].flatMap((bracket) => (bracket ? [look.range(bracket.from, bracket.to)] : []));
  },
});
