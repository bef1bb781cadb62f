/** A person in a stored filter. The name is stored too, so that the menu can show it without a request. */
export interface PickedPerson {
  id: string;
  name: string;
  avatarUrl: string | null;
}

/** A linked row in a stored filter. */
export interface PickedRow {
  id: string;
  title: string;
}

export type Presence = 'empty' | 'notEmpty';

/** The values of each kind of filter. */
export interface FieldFilterParts {
  checkbox: { is: 'on' | 'off' };
  /** As it was typed. */
  text: { contains: string };
  number: { min: number | null; max: number | null };
  option: { ids: string[] };
  person: { people: PickedPerson[] };
  moment: { from: string | null; to: string | null };
  rows: { rows: PickedRow[] };
  presence: { presence: Presence };
}

export type FieldFilterKind = keyof FieldFilterParts;

export type FieldFilterValueOf<Kind extends FieldFilterKind> = {
  kind: Kind;
  /** The type of the field when the filter was set. If the type has changed since, the filter is dropped. */
  fieldType: string;
} & FieldFilterParts[Kind];

/** The value of one filter line. */
export type FieldFilterValue = { [Kind in FieldFilterKind]: FieldFilterValueOf<Kind> }[FieldFilterKind];

/** The filters of a view by the keys of their lines. */
export type RowFilter = Record<string, FieldFilterValue>;
