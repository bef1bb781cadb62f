import { clearedPickLine, type FieldChangeRow } from '../../custom-table/field-editor/field-change-rows';
import type { FieldDraft } from '../../custom-table/field-editor/field-draft';
import type { ViewPick } from '../../custom-table/table/custom-table';
import type { FieldPick } from '../../table-view/picks/field-picks';
import { sameTitlePicks } from '../../table-view/picks/title-picks';
import type { ViewBody } from '../../table-view/view-endpoints';

/** The types of the fields that can colour the cards. */
export const BOARD_COLOR_TYPES: readonly string[] = ['select'];

export const BOARD_PICKS_WORDS = {
  title: '看板標題',
  color: '看板顏色',
  noColorChoice: '先新增一個「選項」欄位並給選項顏色，才能設定看板的顏色。',
};

export interface BoardPicks {
  /** The tokens of 看板標題, in pick order. */
  titles: readonly string[];
  color: FieldPick | null;
}

/** What a save sends of the picks: only those that changed since the box opened. */
export function boardPicksPiece(
  opened: BoardPicks,
  now: BoardPicks & {
    /** The place of the colour's field among those that the same save sends. Undefined when it sends none. */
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

/** A field change clears the saved colour pick, but not when the same save sends another one from the box. */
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
