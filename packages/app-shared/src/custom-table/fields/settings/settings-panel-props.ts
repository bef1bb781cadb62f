import type { FieldDraft, FieldPatch } from '@velmora/core/custom-table/field-editor/field-draft';
import type { ThisTable } from '@velmora/core/custom-table/field-editor/relation-panel';
import type { CustomTableField } from '@velmora/core/custom-table/field/custom-table-field';
import type { TableCatalog } from '@velmora/core/custom-table/table/table-catalog';
import type { FieldListStore } from '@velmora/hooks/custom-table/field-editor/field-list-store';

/** What the settings of every type are drawn from. */
export interface SettingsPanelProps {
  store: FieldListStore;
  /** The card's client key. */
  fieldKey: string;
  draft: FieldDraft;
  /** Null for a field that is not saved yet. */
  saved: CustomTableField | null;
  catalog: TableCatalog;
  thisTable: ThisTable;
  readonly: boolean;
  /** Changes the card's draft. */
  apply: (patch: FieldPatch) => void;
}

/** For settings that read nothing but their own card. */
export interface PlainSettingProps {
  draft: FieldDraft;
  readonly: boolean;
  onChange: (patch: FieldPatch) => void;
}
