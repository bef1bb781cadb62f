import type { FieldDraft, FieldPatch } from '@velmora/core/custom-table/field-editor/field-draft';
import type { ThisTable } from '@velmora/core/custom-table/field-editor/relation-panel';
import type { CustomTableField } from '@velmora/core/custom-table/field/custom-table-field';
import type { TableCatalog } from '@velmora/core/custom-table/table/table-catalog';
import type { FieldListStore } from '@velmora/hooks/custom-table/field-editor/field-list-store';

/** The props for the settings of every type. */
export interface SettingsPanelProps {
  store: FieldListStore;
  /** The client key of the field. */
  fieldKey: string;
  draft: FieldDraft;
  /** Null for a field that is not saved yet. */
  saved: CustomTableField | null;
  catalog: TableCatalog;
  thisTable: ThisTable;
  readonly: boolean;
  /** Changes the draft of the card. */
  onChange: (patch: FieldPatch) => void;
}
