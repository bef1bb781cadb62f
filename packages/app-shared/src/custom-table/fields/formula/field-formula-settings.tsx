import type { FieldDraft, FieldPatch } from '@velmora/core/custom-table/field-editor/field-draft';
import { formulaPanelOf } from '@velmora/core/custom-table/field-editor/formula-settings';
import type { FieldCards } from '@velmora/core/custom-table/field-editor/rollup-settings';
import type { CustomTableField } from '@velmora/core/custom-table/field/custom-table-field';
import { StatusText } from '@velmora/ui/form/status-text';
import { CodeBox } from '../../../code/code-box';

export interface FieldFormulaSettingsProps {
  /** The client key of the card. */
  fieldKey: string;
  draft: FieldDraft;
  /** Null for a card that is not saved yet. */
  saved: CustomTableField | null;
  /** All cards of the table. */
  list: FieldCards;
  /** Null while the table is being made. */
  tableId: string | null;
  readonly: boolean;
  onChange: (patch: FieldPatch) => void;
  /** Whether the field list may not be saved now. */
  onHold: (held: boolean) => void;
}

/** The settings of a 公式 field. */
export function FieldFormulaSettings({ draft, saved, readonly, onChange }: FieldFormulaSettingsProps) {
  const { brokenLine, formula } = formulaPanelOf({ draft, saved });
  return (
    <div className="flex min-w-0 flex-col gap-2">
      {brokenLine && <StatusText tone="error">{brokenLine}</StatusText>}
      <CodeBox
        value={formula}
        language="formula"
        ariaLabel="公式"
        disabled={readonly}
        onChange={(text) => onChange({ formula: text })}
      />
    </div>
  );
}
