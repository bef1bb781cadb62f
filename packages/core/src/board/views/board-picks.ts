import { clearedPickLine, type FieldChangeRow } from '../../custom-table/field-editor/field-change-rows';
import type { FieldDraft } from '../../custom-table/field-editor/field-draft';
import type { ViewPick } from '../../custom-table/table/custom-table';
import type { FieldPick } from '../../table-view/picks/field-picks';
import { sameTitlePicks } from '../../table-view/picks/title-picks';
import type { ViewBody } from '../../table-view/view-endpoints';

/** The types of fields by which cards can be coloured. */
export const BOARD_COLOR_TYPES: readonly string[] = ['select'];

export const BOARD_PICKS_WORDS = {
  title: '看板標題',
  color: '看板顏色',
  noColorChoice: '先新增一個「選項」欄位並給選項顏色，才能設定看板的顏色。',
};

export interface BoardPicks {
  /** The fields that make up a card's title, in the order in which they were picked. */
  titles: readonly string[];
  color: FieldPick | null;
}

/** The part of the view's save request for the picks. It holds only those that changed since the dialog was opened. */
export function boardPicksPiece(
  opened: BoardPicks,
  now: BoardPicks & {
    /** The index of the colour's field among the fields in the same request. Undefined if the request has no fields. */
    colorIndex: number | null | undefined;
  },
): ViewBody {
  const { titles, color, colorIndex } = now;
  return {
    ...(!sameTitlePicks(opened.titles, titles) && { board_title_picks: [...titles] }),
    ...(opened.color !== color &&
      (colorIndex === undefined
        ? { board_color_field_id: color?.id ?? null }
        : { board_color_field_index: colorIndex })),
  };
}

/** Whether the same request sends a new value for this pick. If not, the change of its field clears it. */
export const boardPicksKeepOwn = ({ pick }: Pick<ViewPick, 'pick'>, isColorPicked: boolean): boolean =>
  pick === 'board_color_field_id' && isColorPicked;

export function boardColorClearedLines(
  fields: readonly Pick<FieldDraft, 'id' | 'type'>[],
  savedColorId: number | null,
): FieldChangeRow[] {
  const line = clearedPickLine(
    fields,
    { fieldId: savedColorId, types: BOARD_COLOR_TYPES },
    { key: 'view-board-color', message: '看板卡片的顏色會被取消。' },
  );
  return line ? [line] : [];
}
