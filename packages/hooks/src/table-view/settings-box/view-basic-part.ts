import type { ViewPick } from '@velmora/core/custom-table/table/custom-table';
import type { ViewBody } from '@velmora/core/table-view/view-endpoints';
import { viewBasicPiece } from '@velmora/core/table-view/view-save-body';
import type { ReactNode } from 'react';
import type { Observable } from '../../shared/use-value-from-stores';
import { createTableNameStore, type TableNameStore } from '../../custom-table/table-edit/table-name-store';
import type { BoxPart } from './box-part';

/** What 基本設定 contains only for one kind of view, such as the date field of a calendar. */
export interface ViewPicks {
  part: BoxPart;
  piece(): ViewBody;
  panel(editable: boolean): ReactNode;
  /**
   * Whether the same save sends a new value for this choice, such as the colour field of a board. Changing the type of
   * the field then does not clear it.
   */
  keepsOwn?(pick: ViewPick): boolean;
}

export interface ViewBasicPart extends BoxPart {
  name: TableNameStore;
}

export interface ViewBasicPartSource {
  /** Null for a new view. */
  savedName: string | null;
  /** The first name of a new view. */
  offeredName: string;
  picks: ViewPicks | null;
  canEdit(): boolean;
  /** The store on which `canEdit` depends. */
  live: Observable;
}

/** 基本設定 in the settings of a view. */
export function createViewBasicPart(source: ViewBasicPartSource): ViewBasicPart {
  const { savedName, offeredName, picks, canEdit, live } = source;
  const firstName = savedName ?? offeredName;
  const name = createTableNameStore(firstName);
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
    dirty: () => typed().trim() !== firstName.trim() || picksChanged(),
    blocker: () => picks?.part.blocker() ?? null,
    // A person who may not change these values may still save the fields of the table, so an empty name must not
    // prevent that.
    incomplete: () => canEdit() && (typed().trim() === '' || !!picks?.part.incomplete?.()),
    waiting: () => !!picks?.part.waiting?.(),
    editable: canEdit,
  };
}
