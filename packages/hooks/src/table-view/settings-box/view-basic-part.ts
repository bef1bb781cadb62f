import type { ViewPick } from '@velmora/core/custom-table/table/custom-table';
import type { ViewBody } from '@velmora/core/table-view/view-endpoints';
import { viewBasicPiece, viewNameChanged } from '@velmora/core/table-view/view-save-body';
import type { ReactNode } from 'react';
import type { Observable } from '../../shared/use-stores-answer';
import { createTableNameStore, type TableNameStore } from '../../custom-table/table-edit/table-name-store';
import type { BoxPart } from './box-part';

/** What only one kind of view has in 基本設定, such as the date field of a calendar. */
export interface ViewPicks {
  part: BoxPart;
  piece(): ViewBody;
  panel(editable: boolean): ReactNode;
  /** Whether the view keeps this saved pick of its own, although the same save changes the field. */
  keepsOwn?(pick: ViewPick): boolean;
}

export interface ViewBasicPart extends BoxPart {
  name: TableNameStore;
}

export interface ViewBasicPartSource {
  /** Null for a view that is not saved yet. */
  savedName: string | null;
  /** What a new view is called at first. */
  offeredName: string;
  picks: ViewPicks | null;
  canEdit(): boolean;
  /** What `canEdit` reads. */
  live: Observable;
}

/** 基本設定 as a part of the box's save. */
export function createViewBasicPart(source: ViewBasicPartSource): ViewBasicPart {
  const { savedName, offeredName, picks, canEdit, live } = source;
  const name = createTableNameStore(savedName ?? offeredName);
  const typed = () => name.getState().name;
  const picksChanged = () => picks?.part.dirty() ?? false;

  return {
    name,
    stores: [name, live, ...(picks?.part.stores ?? [])],
    piece: () =>
      viewBasicPiece({
        editable: canEdit(),
        savedName,
        name: typed(),
        picksChanged: picksChanged(),
        picksPiece: picksChanged() ? picks!.piece() : null,
      }),
    dirty: () => viewNameChanged(savedName, typed()) || picksChanged(),
    blocker: () => picks?.part.blocker() ?? null,
    // A reader who may not change these boxes may still save the table's fields, so an empty box holds back nothing
    // then.
    incomplete: () => canEdit() && (typed().trim() === '' || !!picks?.part.incomplete?.()),
    waiting: () => !!picks?.part.waiting?.(),
    editable: canEdit,
  };
}
