/*
 * Shows the place of an item as plain text, or as a select if it may be changed. A pick is only
 * reported through `onPick`; the shown place changes when the caller passes a new one.
 */
import type { Place } from '@velmora/core/permission/permission-answer';
import { Label } from '@velmora/ui/form/label';
import { SelectGroup } from '@velmora/ui/form/select/select-group';
import { StatusText } from '@velmora/ui/form/status-text';
import { useId } from 'react';

type PlaceChoice = Pick<Place, 'value' | 'label'>;

export interface ProjectBelongsFieldProps {
  label: string;
  place: PlaceChoice | null;
  places?: readonly PlaceChoice[];
  /**
   * Off unless the caller allows it, so the field is plain text by default.
   */
  mayChange?: boolean;
  /** Explains what a move does. It is shown only if the place can be changed. */
  note?: string;
  onPick: (value: string) => void;
}

/** The place of an item: 私人 or a project. */
export function ProjectBelongsField({
  label,
  place,
  places = [],
  mayChange = false,
  note,
  onPick,
}: ProjectBelongsFieldProps) {
  // Called before the early return, because hooks must run in the same order on every render.
  const id = useId();
  // Without a place the paragraph is empty but keeps its height.
  if (!mayChange) {
    return (
      <Label label={label}>
        <p data-test="permission-place" className="min-h-5 text-sm text-muted">
          {place?.label}
        </p>
      </Label>
    );
  }

  // An emptied select is ignored, so `onPick` gets a string and never null.
  return (
    <Label label={label} htmlFor={id}>
      <SelectGroup
        id={id}
        value={place?.value}
        options={places.map((each) => ({ value: each.value, label: each.label }))}
        onChange={(value) => value !== null && onPick(String(value))}
        aria-label={label}
        data-test="permission-place-pick"
      />
      {note && (
        <StatusText size="xs" data-test="permission-place-note">
          {note}
        </StatusText>
      )}
    </Label>
  );
}
