import { type EditorView, ViewPlugin } from '@codemirror/view';
import { FORMULA_WORDS } from '@velmora/core/custom-table/formula/formula-words';
import { useLatest } from '@velmora/hooks/shared/use-latest';
import { useEffect, useImperativeHandle, useState, type Ref } from 'react';
import { CodeBoxEditor } from '../../../code/code-box-editor';
import { formulaCompletion } from './formula-completion';
import type { FormulaVocabulary } from './formula-picks';
import { formulaProblemMark, markFormulaProblem, type FormulaProblemPlace } from './formula-problem-mark';

export interface FormulaWriter {
  /** Replaces the selection. The caret is then `stepBack` characters before the end of the inserted text. */
  write(text: string, stepBack?: number): void;
}

export interface FormulaCodeBoxProps {
  writer: Ref<FormulaWriter>;
  value: string;
  onChange: (formula: string) => void;
  disabled: boolean;
  vocabulary: FormulaVocabulary;
  /** The position of the error. Null removes the mark, and undefined keeps it. */
  problem: FormulaProblemPlace | null | undefined;
}

/** The editor for a formula. It needs the large code editor, so it is loaded only when it is used. */
export function FormulaCodeBox({ writer, vocabulary, problem, ...box }: FormulaCodeBoxProps) {
  const latestVocabulary = useLatest(vocabulary);
  const [editor, setEditor] = useState<EditorView | null>(null);
  const [extensions] = useState(() => [
    formulaCompletion(latestVocabulary.read),
    formulaProblemMark,
    ViewPlugin.define((view) => {
      setEditor(view);
      return { destroy: () => setEditor(null) };
    }),
  ]);

  useEffect(() => {
    if (problem !== undefined) editor?.dispatch({ effects: markFormulaProblem.of(problem) });
  }, [editor, problem]);

  useImperativeHandle(
    writer,
    () => ({
      write(text, stepBack = 0) {
        if (!editor || editor.state.readOnly) return;
        const { from, to } = editor.state.selection.main;
        editor.dispatch({
          changes: { from, to, insert: text },
          selection: { anchor: from + text.length - stepBack },
          scrollIntoView: true,
          userEvent: 'input',
        });
        editor.focus();
      },
    }),
    [editor],
  );

  return <CodeBoxEditor {...box} language="formula" ariaLabel={FORMULA_WORDS.box} extensions={extensions} />;
}
