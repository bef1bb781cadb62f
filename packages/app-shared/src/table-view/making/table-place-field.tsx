/*
 * Draws a labelled select for the place of a table, with room for a note below it, and leaves the
 * picked value to its caller.
 */
import type { PlaceProject } from '@velmora/core/sharing/place-groups';
import { newTablePlaceOptions } from '@velmora/core/table-view/making/new-table';
import { Label } from '@velmora/ui/form/label';
import { SelectGroup } from '@velmora/ui/form/select/select-group';
import { useId, type ReactNode } from 'react';

export interface TablePlaceFieldProps {
  label: string;
  projects: readonly PlaceProject[];
  /**
   * The value of the picked option. No copy is kept here, so the caller must pass the new value
   * after `onPick`.
   */
  place: string;
  test: string;
  /**
   * Not called when the select reports null, so a place cannot be cleared; other values are turned
   * into strings first.
   */
  onPick: (place: string) => void;
  /** Shown after the select. */
  children?: ReactNode;
}

/** The place of a new table: 私人 or one of the person's projects. */
export function TablePlaceField({ label, projects, place, test, onPick, children }: TablePlaceFieldProps) {
  const id = useId();
  return (
    <Label label={label} htmlFor={id} className="max-w-sm">
      <SelectGroup
        id={id}
        data-test={test}
        value={place}
        options={newTablePlaceOptions(projects)}
        onChange={(picked) => picked !== null && onPick(String(picked))}
      />
      {children}
    </Label>
  );
}
