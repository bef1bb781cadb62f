/*
 * Shows the rows that a field links to as chips, and lets the person search, pick, remove and
 * reorder them unless the field is read-only or locked. The raw value is first turned into links,
 * from which both the chips and the line about unseen rows are derived. Every edit builds a new
 * value from those links and hands it to onChange, so nothing is stored here.
 */
import type { CustomTableField } from '@velmora/core/custom-table/field/custom-table-field';
import type { FieldRelationValue } from '@velmora/core/custom-table/field/relation-value';
import type { LinkableRow } from '@velmora/core/custom-table/field-input/pick-endpoints';
import { linkableRowIsDisabled, rowSearchText } from '@velmora/core/custom-table/field-input/pick-requests';
import {
  LINKABLE_ROW_WORDS,
  linkedRowLabel,
  relationChipsOf,
  relationPlaceholder,
} from '@velmora/core/custom-table/field-input/pick-words';
import {
  relationAfterMove,
  relationAfterPick,
  relationAfterRemove,
  relationIsLocked,
  relationPickedIds,
  relationValueOf,
} from '@velmora/core/custom-table/field-input/relation-values';
import { ShownChips } from '@velmora/ui/form/chips/chips-input';
import { StatusText } from '@velmora/ui/form/status-text';
import { useContext } from 'react';
import { ChipsSearchPicker, type ChipsSearchPickerProps } from '../pick/chips-search-picker';
import { useLinkableRowSearch } from '../pick/pick-searches';
import { FieldRowIdContext, LinkedRowOpenerContext } from '../row-contexts';

export interface FieldRelationInputProps {
  field: CustomTableField;
  value: unknown;
  readonly?: boolean;
  inGrid?: boolean;
  cut?: boolean;
  onChange: (value: FieldRelationValue) => void;
}

/** The input of a 關聯 field. Linked rows that the person may not see are only counted. */
export function FieldRelationInput({
  field,
  value,
  readonly = false,
  inGrid = false,
  cut = false,
  onChange,
}: FieldRelationInputProps) {
  const openRow = useContext(LinkedRowOpenerContext);
  // Without its target table the field renders nothing, not even chips. The return stands after
  // the only hook of this component.
  if (field.broken === 'target_table_gone') return null;

  const links = relationValueOf(value);
  const { chips, unseenLine } = relationChipsOf(links);
  // A lock depends on the links as well as on the field, so a field that is not read-only can
  // still end up with fixed chips.
  const isFixed = readonly || relationIsLocked(field, links);
  // Shared by the fixed and the editable look, so both show the same chips. They stay on one line
  // only in a grid cell that is also cut. Without an opener in the context, onChipPress is
  // undefined.
  const box = {
    'aria-label': field.name,
    chips,
    oneLine: inGrid && cut,
    onChipPress: openRow ? (id: string | number) => openRow(String(id)) : undefined,
  };

  return (
    <>
      {isFixed && chips.length > 0 && <ShownChips {...box} />}
      {!isFixed && <RelationPickBox field={field} links={links} onChange={onChange} {...box} />}
      {unseenLine !== null && !inGrid && (
        <StatusText size="xs" className="not-first:mt-1">
          {unseenLine}
        </StatusText>
      )}
    </>
  );
}

interface RelationPickBoxProps {
  field: CustomTableField;
  links: FieldRelationValue;
  onChange: (value: FieldRelationValue) => void;
}

/**
 * A component of its own, so that the search hook is mounted only for fields that can be edited.
 * Picks, removals and moves are computed from links and not from the chips, because unseen rows
 * are missing among the chips. Ids from the picker may be numbers and are turned into strings
 * first. Reordering is offered only if the field takes several rows.
 */
function RelationPickBox({
  field,
  links,
  onChange,
  ...box
}: RelationPickBoxProps & Pick<ChipsSearchPickerProps<LinkableRow>, 'chips' | 'oneLine' | 'onChipPress'>) {
  const search = useLinkableRowSearch();
  // Sent along with each search, so the search knows for which row it is asked. Null for a row
  // that is not saved yet.
  const row = useContext(FieldRowIdContext);
  return (
    <ChipsSearchPicker
      {...box}
      search={(words) => search(field.id, { search: rowSearchText(words), row })}
      pickedIds={relationPickedIds(links)}
      placeholder={relationPlaceholder(links)}
      none={LINKABLE_ROW_WORDS.notFound}
      renderOption={(option) => <LinkableRowOption row={option} />}
      isOptionDisabled={linkableRowIsDisabled}
      onPick={(picked) => onChange(relationAfterPick(field, links, picked))}
      onRemove={(id) => onChange(relationAfterRemove(links, String(id)))}
      onReorder={field.is_multiple ? (ids) => onChange(relationAfterMove(links, ids.map(String))) : undefined}
    />
  );
}

/**
 * Tests with the same function that disables the option in the picker, so the explanation appears
 * exactly on the rows that cannot be picked.
 */
function LinkableRowOption({ row }: { row: LinkableRow }) {
  return (
    <span className="min-w-0">
      <span className="block truncate">{linkedRowLabel(row)}</span>
      {linkableRowIsDisabled(row) && <span className="block text-xs">{LINKABLE_ROW_WORDS.notEditable}</span>}
    </span>
  );
}
