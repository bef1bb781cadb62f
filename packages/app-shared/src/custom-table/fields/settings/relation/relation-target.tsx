/*
 * Shows the linked table, either as fixed text or as a select. While `target.reading` holds a
 * text, the select is disabled and shows that text instead of a value.
 */
import {
  RELATION_SETTINGS_WORDS,
  type RelationTargetPart,
} from '@velmora/core/custom-table/field-editor/relation-panel';
import { SelectGroup } from '@velmora/ui/form/select/select-group';
import { FieldSettingRow, SETTING_SELECT_CLASS } from '../field-setting-row';

const { target: title, closedTable } = RELATION_SETTINGS_WORDS;

interface RelationTargetProps {
  target: RelationTargetPart;
  readonly: boolean;
  onPick: (tableId: string) => void;
}

/**
 * With `reading` null, a `value` that is not among the options leads to the `closedTable` text,
 * and a null `value` to the select's own placeholder.
 */
export function RelationTarget({ target, readonly, onPick }: RelationTargetProps) {
  return (
    <FieldSettingRow title={title}>
      {target.kind === 'fixed' ? (
        <span className="min-w-0 py-1.5">{target.name}</span>
      ) : (
        <SelectGroup
          aria-label={title}
          value={target.reading ? null : target.value}
          options={target.options}
          // Shown if the chosen table is not among the options, for example because it was deleted.
          placeholder={target.reading ?? (target.value === null ? undefined : closedTable)}
          disabled={readonly || target.reading !== null}
          onChange={(picked) => {
            // Reports real changes only, so picking the current table again has no effect.
            if (picked !== target.value) onPick(String(picked));
          }}
          className={SETTING_SELECT_CLASS}
        />
      )}
    </FieldSettingRow>
  );
}
