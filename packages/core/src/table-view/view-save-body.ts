import type { ViewBody, ViewMakeBody } from './view-endpoints';

/** What the settings of a view have to send. A view that is not saved yet is null. */
export function viewSaveCall(view: object | null, body: ViewBody): 'make' | 'save' | 'nothing' {
  if (!view) return 'make';
  return Object.keys(body).length > 0 ? 'save' : 'nothing';
}

export const viewMakeBody = (
  body: ViewBody,
  table: { id: string },
  clientKey: string = crypto.randomUUID(),
): ViewMakeBody => ({
  ...body,
  custom_table_id: table.id,
  name: body.name ?? '',
  client_key: clientKey,
});

/** `savedName` is null for a view that is not saved yet, which always sends its name. */
export const viewNameChanged = (savedName: string | null, name: string): boolean =>
  savedName === null || name.trim() !== savedName;

export interface ViewBasics {
  /** The reader may change the view. */
  editable: boolean;
  savedName: string | null;
  name: string;
  picksChanged: boolean;
  /** Null for a kind without picks. */
  picksPiece: ViewBody | null;
}

export function viewBasicPiece({
  editable,
  savedName,
  name,
  picksChanged,
  picksPiece,
}: ViewBasics): ViewBody {
  if (!editable) return {};
  return {
    ...(picksChanged && picksPiece),
    ...(viewNameChanged(savedName, name) && { name: name.trim() }),
  };
}

/** Adds what one part of the box changed of the view's table to what the others changed. */
export function writeTablePart(body: ViewBody, piece: Record<string, unknown>): void {
  body.table = { ...body.table, ...piece };
}
