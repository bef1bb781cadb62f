import type { TablePart } from '../../custom-table/table/table-endpoints';
import { PRIVATE_PLACE } from '../../permission/permission-answer';
import { PRIVATE_PLACE_LABEL, type PlaceProject } from '../../sharing/place-groups';

/** A table that is created together with a view. */
export type NewTable = TablePart & { name: string; place: string };

export const newTableBody = (name: string, place: string, fields: TablePart): NewTable => ({
  ...fields,
  name: name.trim(),
  place,
});

/** `projects` are those of which the person is a member. */
export const newTablePlaceOptions = (
  projects: readonly PlaceProject[],
): { value: string; label: string }[] => [
  { value: PRIVATE_PLACE, label: PRIVATE_PLACE_LABEL },
  ...projects.map(({ id, name }) => ({ value: id, label: name })),
];
