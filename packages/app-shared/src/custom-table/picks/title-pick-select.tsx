import { NO_PICK_LABEL } from '@velmora/core/table-view/picks/field-picks';
import {
  useTitlePicks,
  type FieldsStore,
  type TitlePicksStore,
} from '@velmora/hooks/table-view/picks/title-picks-store';
import { ComboboxMultiSelect } from '@velmora/ui/form/combobox/combobox-multi-select';
import { Label } from '@velmora/ui/form/label';

export interface TitlePickSelectProps {
  label: string;
  id: string;
  picks: TitlePicksStore;
  /** The field list that is edited in the same dialog. */
  fields: FieldsStore;
  disabled?: boolean;
  dataTest?: string;
}

/** Picks the fields that a view shows as the title of a row, and their order. */
export function TitlePickSelect({
  label,
  id,
  picks,
  fields,
  disabled = false,
  dataTest,
}: TitlePickSelectProps) {
  const { values, options, choose } = useTitlePicks(picks, fields);
  return (
    <Label label={label} htmlFor={id}>
      <ComboboxMultiSelect
        id={id}
        data-test={dataTest}
        value={values}
        options={options}
        placeholder={NO_PICK_LABEL}
        disabled={disabled}
        onChange={(picked) => choose(picked.map(String))}
      />
    </Label>
  );
}
