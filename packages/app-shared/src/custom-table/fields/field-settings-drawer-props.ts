import type { FieldChangeWarning } from '@velmora/core/custom-table/field-editor/field-change-warning';
import type { FieldDraft } from '@velmora/core/custom-table/field-editor/field-draft';
import type { FieldListStore } from '@velmora/hooks/custom-table/field-editor/field-list-store';

/** What a field's card hands to the settings in its fold. */
export interface FieldSettingsDrawerProps {
  store: FieldListStore;
  /** The field's client key. */
  fieldKey: string;
  draft: FieldDraft;
  warning: FieldChangeWarning | null;
  /** The person may only look. A card can also be locked for another reason, such as a type newer than this build. */
  readonly: boolean;
}
