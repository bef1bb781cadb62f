/*
 * Shows the type of a field in a select, reports when another type is picked, and builds the
 * options for it. The offered types are computed once, when the module loads, and shared by the
 * cards. The picker stores nothing, so the caller must pass the new `value` after `onRetype`.
 */
import type { CustomTableFieldType } from '@velmora/core/custom-table/field/field-type';
import { fieldTypeIcon } from '@velmora/core/custom-table/field/field-type-icons';
import { fieldTypeName } from '@velmora/core/custom-table/field/field-type-names';
import {
  FIELD_TYPE_TRAITS,
  fieldTypesWhere,
  isKnownFieldType,
} from '@velmora/core/custom-table/field/field-type-traits';
import type { PickerOption } from '@velmora/core/form/picker-option';
import { icons } from '@velmora/core/look/icons';
import { SelectGroup } from '@velmora/ui/form/select/select-group';

export interface FieldTypePickerProps {
  /**
   * A plain string, because it can also be the key of a built-in field or a type that is not known
   * here.
   */
  value: string;
  options: readonly PickerOption[];
  disabled?: boolean;
  onRetype?: (type: CustomTableFieldType) => void;
}

export function FieldTypePicker({ value, options, disabled, onRetype }: FieldTypePickerProps) {
  return (
    <div className="w-40 shrink-0">
      <SelectGroup
        aria-label="資料型態"
        value={value}
        options={options}
        disabled={disabled}
        onChange={(picked) => {
          // The select also reports a pick of the current type.
          if (typeof picked === 'string' && picked !== value && isKnownFieldType(picked)) onRetype?.(picked);
        }}
      />
    </div>
  );
}

const optionOf = (type: CustomTableFieldType): PickerOption => ({
  value: type,
  label: fieldTypeName(type),
  iconHtml: icons[fieldTypeIcon(type)],
});

/**
 * The filter must come first, as it makes the `!` in the comparison hold. With the orders 2, null
 * and 1, the third type is listed first, then the first, and the second is left out.
 */
const OFFERED = fieldTypesWhere(({ pickerOrder }) => pickerOrder !== null)
  .toSorted((one, other) => FIELD_TYPE_TRAITS[one].pickerOrder! - FIELD_TYPE_TRAITS[other].pickerOrder!)
  .map(optionOf);

/** A type that this version does not know is added at the end, so that its card can show it. */
export const fieldTypeOptions = (type: string): readonly PickerOption[] =>
  isKnownFieldType(type) ? OFFERED : [...OFFERED, { value: type, label: fieldTypeName(type) }];
