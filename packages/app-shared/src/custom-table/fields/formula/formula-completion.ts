import {
  pickedCompletion,
  startCompletion,
  type Completion,
  type CompletionContext,
  type CompletionResult,
} from '@codemirror/autocomplete';
import { EditorState, type Extension } from '@codemirror/state';
import type { EditorView } from '@codemirror/view';
import { formulaPicksAt, type FormulaPick, type FormulaVocabulary } from './formula-picks';

/** Completes fields, functions and keywords while a formula is typed. `vocabulary` is called each time. */
export function formulaCompletion(vocabulary: () => FormulaVocabulary): Extension {
  function source({ state, pos }: CompletionContext): CompletionResult | null {
    const found = formulaPicksAt(state.doc.toString(), pos, vocabulary());
    if (!found) return null;
    return {
      from: found.from,
      to: found.to,
      filter: false,
      options: found.picks.map(completionOf),
      // Updates the list synchronously. During an asynchronous update, neither Enter nor a press could pick from it.
      update: (_result, _from, _to, context) => source(context),
    };
  }
  return EditorState.languageData.of(() => [{ autocomplete: source }]);
}

function completionOf(pick: FormulaPick): Completion {
  const { label, detail, kind, text, caret, opensAgain } = pick;
  return {
    label,
    detail,
    type: kind,
    apply(view: EditorView, completion, from, to) {
      view.dispatch({
        changes: { from, to, insert: text },
        selection: { anchor: from + caret },
        scrollIntoView: true,
        annotations: pickedCompletion.of(completion),
        userEvent: 'input.complete',
      });
      if (opensAgain) startCompletion(view);
    },
  };
}
