import { bracketMatching, language, syntaxTreeAvailable } from '@codemirror/language';
import type { Extension } from '@codemirror/state';
import { Decoration } from '@codemirror/view';

const MATCHING = Decoration.mark({ class: 'cm-matchingBracket' });
const ALONE = Decoration.mark({ class: 'cm-nonmatchingBracket' });

/** Highlights the bracket at the caret and its partner, or marks it as wrong if it has none. */
export const bracketHighlighting: Extension = bracketMatching({
  renderMatch({ matched, start, end }, state) {
    // After a long text was pasted it is still being parsed, and correct brackets would be marked as wrong.
    if (!matched && state.facet(language) && !syntaxTreeAvailable(state)) return [];
    const look = matched ? MATCHING : ALONE;
    return [start, end].flatMap((bracket) => (bracket ? [look.range(bracket.from, bracket.to)] : []));
  },
});
