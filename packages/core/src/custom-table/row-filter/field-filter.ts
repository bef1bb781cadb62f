/** A person as a filter keeps them, so that the menu can name them without a request. */
export interface PickedPerson {
  id: string;
  name: string;
  avatarUrl: string | null;
}

/** A linked row as a filter keeps it. */
export interface PickedRow {
  id: string;
  title: string;
}

export type Presence = 'empty' | 'notEmpty';

/** What each kind of Field Filter holds. */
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
  /** The line's type when the value was made. A value of a field that changed its type is dropped. */
  fieldType: string;
} & FieldFilterParts[Kind];

/** What one line of a Row Filter holds. */
export type FieldFilterValue = { [Kind in FieldFilterKind]: FieldFilterValueOf<Kind> }[FieldFilterKind];

/** By the key of a filter line. */
export type RowFilter = Record<string, FieldFilterValue>;
