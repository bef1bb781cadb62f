import { NO_PICK_LABEL } from '@velmora/core/table-view/picks/field-picks';
import { useFieldPick, type FieldPickStore } from '@velmora/hooks/table-view/picks/field-pick-store';
import type { FieldsStore } from '@velmora/hooks/table-view/picks/title-picks-store';
import { Label } from '@velmora/ui/form/label';
import { SelectGroup } from '@velmora/ui/form/select/select-group';
import { useId, type ReactNode } from 'react';

export interface FieldPickSelectProps {
  label: string;
  pick: FieldPickStore;
  /** The field list that is edited in the same dialog. */
  fields: FieldsStore;
  /** The types of the fields that can be picked. This must be the same list at each render. */
  types: readonly string[];
  id?: string;
  disabled?: boolean;
  dataTest?: string;
  /** Shown under the select. */
  children?: ReactNode;
}

/** Picks the field that a view uses for one purpose, such as the colour of its cards. */
export function FieldPickSelect({
  label,
  pick,
  fields,
  types,
  id,
  disabled = false,
  dataTest,
  children,
}: FieldPickSelectProps) {
  const ownId = useId();
  const { value, options, choose, hasChoices } = useFieldPick(pick, fields, types);
  return (
    <Label label={label} htmlFor={id ?? ownId}>
      <SelectGroup
        id={id ?? ownId}
        data-test={dataTest}
        clearable
        value={value}
        options={options}
        placeholder={NO_PICK_LABEL}
        disabled={disabled || !hasChoices}
        onChange={(picked) => choose(picked === null || picked === '' ? null : String(picked))}
      />
      {children}
    </Label>
  );
}
