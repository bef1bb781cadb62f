import type { FieldDraft } from '../field-editor/field-draft';
import type { FormulaCheckAnswer, FormulaCheckBody } from './formula-endpoints';

/** Everything that can change the site's check of a formula. */
export interface FormulaCheckInput {
  tableId: string | null;
  /** Null for a field that is not saved yet. */
  fieldId: number | null;
  formula: string;
  /** The saved formula. Null if the field was not saved as a 公式. */
  savedFormula: string | null;
  /** All fields in the editor, including the formula itself. */
  drafts: readonly FieldDraft[];
}

export type FormulaCheck =
  /** For `saved` and `empty`, the site is not asked: the formula equals the saved one, or is blank. */
  | { state: 'saved' | 'empty' | 'checking' }
  | { state: 'ok'; answer: FormulaCheckAnswer }
  /** `answer` is null if the request failed. If the site refused it, it is not repeated until the formula changes. */
  | { state: 'problem'; answer: FormulaCheckAnswer | null; isRefused: boolean };

export interface SettledFormulaCheck {
  question: string;
  answer: FormulaCheckAnswer | null;
  isRefused?: boolean;
}

const bodyOf = ({ formula, tableId, fieldId, drafts }: FormulaCheckInput): FormulaCheckBody => ({
  formula,
  table_id: tableId,
  field_id: fieldId,
  fields: drafts.map(({ id, name, type, is_multiple }) => ({
    ...(id !== undefined && { id }),
    name,
    type,
    is_multiple,
  })),
});

function unaskedState({ formula, savedFormula }: FormulaCheckInput): 'saved' | 'empty' | null {
  if (formula === savedFormula) return 'saved';
  return formula.trim() ? null : 'empty';
}

/** The request as a text, to find out whether anything has changed since the last check. Null if no check is needed. */
export const formulaQuestionOf = (input: FormulaCheckInput): string | null =>
  unaskedState(input) ? null : JSON.stringify(bodyOf(input));

export function formulaCheckOf(input: FormulaCheckInput, settled: SettledFormulaCheck | null): FormulaCheck {
  const unasked = unaskedState(input);
  if (unasked) return { state: unasked };
  if (settled?.question !== formulaQuestionOf(input)) return { state: 'checking' };
  const { answer, isRefused = false } = settled;
  return answer?.ok ? { state: 'ok', answer } : { state: 'problem', answer, isRefused };
}
