import type { ViewBody, ViewMakeBody } from './view-endpoints';

/** Which request saves the settings of a view. `view` is null if it is not saved yet. */
export function viewSaveCall(view: object | null, body: ViewBody): 'make' | 'save' | 'nothing' {
  if (!view) return 'make';
  return Object.keys(body).length > 0 ? 'save' : 'nothing';
}

export const viewMakeBody = (body: ViewBody, table: { id: string }): ViewMakeBody => ({
  ...body,
  custom_table_id: table.id,
  name: body.name ?? '',
});

export interface ViewBasics {
  /** Whether the person may change the view. */
  editable: boolean;
  /** Null for a view that is not saved yet. Its name is always sent. */
  savedName: string | null;
  name: string;
  picksChanged: boolean;
  /** What only this kind of view has in 基本設定, such as the date field of a calendar. Null if there is nothing to send. */
  picksPiece: ViewBody | null;
}

/** The part of a save that comes from 基本設定. It contains only what was changed there. */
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
    ...(name.trim() !== savedName && { name: name.trim() }),
  };
}
