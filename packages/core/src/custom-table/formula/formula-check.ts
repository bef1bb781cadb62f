import type { FieldDraft } from '../field-editor/field-draft';
import type { FormulaCheckAnswer, FormulaCheckBody } from './formula-endpoints';

/** All that the site's answer about a formula depends on. */
export interface FormulaCheckInput {
  tableId: string | null;
  /** Null for a field that is not saved yet. */
  fieldId: number | null;
  formula: string;
  /** Null for a field that is not saved as a 公式. */
  savedFormula: string | null;
  /** Every field of the list, the formula's own included. */
  drafts: readonly FieldDraft[];
}

export type FormulaCheck =
  /** The formula is the saved one, or blank. The site is not asked. */
  | { state: 'saved' | 'empty' | 'checking' }
  | { state: 'ok'; answer: FormulaCheckAnswer }
  /** Without an answer, the request failed. One that the site refused is only made again for another formula. */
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

/** The body of the check, as text: two inputs ask the same exactly when their texts are equal. Null asks nothing. */
export const formulaQuestionOf = (input: FormulaCheckInput): string | null =>
  unaskedState(input) ? null : JSON.stringify(bodyOf(input));

export function formulaCheckOf(input: FormulaCheckInput, settled: SettledFormulaCheck | null): FormulaCheck {
  const unasked = unaskedState(input);
  if (unasked) return { state: unasked };
  if (settled?.question !== formulaQuestionOf(input)) return { state: 'checking' };
  const { answer, isRefused = false } = settled;
  return answer?.ok ? { state: 'ok', answer } : { state: 'problem', answer, isRefused };
}
