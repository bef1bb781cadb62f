import type { CustomTableField } from '../field/custom-table-field';
import type { FieldDraft, FieldPatch } from './field-draft';

/** The reasons why the site cannot calculate a saved formula. */
const FORMULA_BROKEN_LINES = {
  formula_field_gone: '公式讀的欄位已移除，請重新設定',
  formula_unfit: '公式讀的欄位型態已改變，請重新設定',
} as const;

const formulaBrokenLine = (reason: string | null): string | null =>
  reason !== null && Object.hasOwn(FORMULA_BROKEN_LINES, reason)
    ? FORMULA_BROKEN_LINES[reason as keyof typeof FORMULA_BROKEN_LINES]
    : null;

export const savedAsFormula = (saved: CustomTableField | null): saved is CustomTableField =>
  saved?.type === 'formula';

/** The settings that are reset when the field gets another type. */
export const FORMULA_LEAVE_SETTINGS = {
  formula: null,
  formula_result_type: null,
  formula_list_of: null,
} satisfies FieldPatch;

/** When the type is changed back to 公式, the saved formula is restored. */
export const formulaEnterSettings = (saved: CustomTableField | null): FieldPatch =>
  savedAsFormula(saved)
    ? {
        formula: saved.formula,
        formula_result_type: saved.formula_result_type,
        formula_list_of: saved.formula_list_of,
      }
    : { ...FORMULA_LEAVE_SETTINGS, formula: '' };

/** An unchanged formula never prevents saving, even if it is broken. */
export const formulaDraftIncomplete = ({ formula }: FieldDraft, saved: CustomTableField | null): boolean =>
  !(savedAsFormula(saved) && saved.formula === formula) && !formula?.trim();

/** Leaves out the type of the result, which the site determines itself. */
export function formulaSettingsAsSent<Draft extends FieldDraft>(
  draft: Draft,
): Omit<Draft, 'formula_result_type' | 'formula_list_of'> {
  const { formula_result_type: _type, formula_list_of: _list, ...sent } = draft;
  return sent;
}

export interface FormulaPanel {
  brokenLine: string | null;
  formula: string;
}

export const formulaPanelOf = ({
  draft,
  saved,
}: {
  draft: FieldDraft;
  saved: CustomTableField | null;
}): FormulaPanel => ({
  brokenLine: savedAsFormula(saved) ? formulaBrokenLine(saved.broken) : null,
  formula: draft.formula ?? '',
});
