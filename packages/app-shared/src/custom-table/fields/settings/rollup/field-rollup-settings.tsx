/*
 * Edits a rollup in three steps: the relation field, the field to read from the linked table, and
 * the calculation. `rollupPanelOf` works out the options and the state of all three selects from
 * the draft and the field list on each render. Each pick is made into a patch and sent through
 * `onChange`, and the next render shows what is then possible.
 */
import { ROLLUP_SETTINGS_WORDS, rollupPanelOf } from '@velmora/core/custom-table/field-editor/rollup-panel';
import {
  rollupCalculationPatch,
  rollupRelationPatch,
  rollupTargetOf,
  rollupTargetPatch,
} from '@velmora/core/custom-table/field-editor/rollup-settings';
import { useRelationCards } from '@velmora/hooks/custom-table/field-editor/use-field-list';
import { SelectGroup } from '@velmora/ui/form/select/select-group';
import { StatusText } from '@velmora/ui/form/status-text';
import { FieldSettingRow, SETTING_SELECT_CLASS } from '../field-setting-row';
import type { SettingsPanelProps } from '../settings-panel-props';

const WORDS = ROLLUP_SETTINGS_WORDS;

/** The settings of a 彙總 field: the 關聯 field, the field of the linked table, and the calculation. */
export function FieldRollupSettings(props: SettingsPanelProps) {
  const { store, draft, readonly, onChange } = props;
  // `savedFields` is split off because `rollupPanelOf` takes it apart from the rest of the result,
  // which it expects as `list`.
  const { savedFields, ...list } = useRelationCards(store);
  const panel = rollupPanelOf({ ...props, list, savedFields });
  // A `brokenLine` does not replace the selects as it does for a relation; they stay below it, so
  // another field can be picked.
  const { brokenLine, relation, target, calculation, targetFields } = panel;
  return (
    <>
      {brokenLine && (
        <StatusText tone="error" size="xs">
          {brokenLine}
        </StatusText>
      )}
      <FieldSettingRow title={WORDS.relation}>
        <SelectGroup
          aria-label={WORDS.relation}
          value={relation.value}
          options={relation.options}
          disabled={readonly}
          onChange={(picked) => {
            // The patch is built from the `pick` of the option and not from its `value`, so the
            // option has to be found first.
            const choice = relation.options.find(({ value }) => value === picked);
            // Picking the current relation again sends no patch.
            if (choice && picked !== relation.value) onChange(rollupRelationPatch(choice.pick));
          }}
          className={SETTING_SELECT_CLASS}
        />
      </FieldSettingRow>
      <FieldSettingRow title={WORDS.target} align={target.note ? 'start' : 'center'}>
        <SelectGroup
          aria-label={WORDS.target}
          value={target.value}
          options={target.options}
          placeholder={target.reading ?? undefined}
          disabled={readonly || target.isDisabled}
          onChange={(picked) => {
            const read = String(picked);
            // The lookup takes a draft-like object, so the picked key is wrapped in
            // `rollup_read_field`. If no target field is found for it, the draft is left as it is.
            const found = rollupTargetOf({ rollup_read_field: read }, targetFields);
            if (found) onChange(rollupTargetPatch(read, found, draft));
          }}
          className={SETTING_SELECT_CLASS}
        />
        {target.note && <p className="w-full text-xs text-muted">{target.note}</p>}
      </FieldSettingRow>
      <FieldSettingRow title={WORDS.calculation}>
        <SelectGroup
          aria-label={WORDS.calculation}
          value={calculation.value}
          options={calculation.options}
          placeholder={calculation.name ?? undefined}
          disabled={readonly || calculation.isDisabled}
          onChange={(picked) => onChange(rollupCalculationPatch(picked === null ? null : String(picked)))}
          className={SETTING_SELECT_CLASS}
        />
      </FieldSettingRow>
    </>
  );
}
