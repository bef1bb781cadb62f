/*
 * Holds the title picks and the colour field while a view's settings are edited. Both stores start
 * from the saved view, or from null without one, and a snapshot taken at once is what later states
 * are compared with. The save piece and the dirty check read the stores anew on each call, so they
 * follow the latest picks.
 */
import {
  BOARD_COLOR_TYPES,
  boardColorClearedLines,
  boardPicksKeepOwn,
  boardPicksPiece,
} from '@velmora/core/board/views/board-picks';
import type { FieldChangeRow } from '@velmora/core/custom-table/field-editor/field-change-rows';
import type { ViewPick } from '@velmora/core/custom-table/table/custom-table';
import { fieldPickIndex } from '@velmora/core/table-view/picks/field-picks';
import { sameTitlePicks } from '@velmora/core/table-view/picks/title-picks';
import { createFieldPick, type FieldPickStore } from '../../table-view/picks/field-pick-store';
import {
  createTitlePicks,
  titlePicksTokens,
  type TitlePicksStore,
} from '../../table-view/picks/title-picks-store';
import type { ViewPicks } from '../../table-view/settings-box/view-basic-part';
import type { ViewPicksContext } from '../../table-view/settings-box/view-box-basis';

/** 看板標題 and 看板顏色 in the settings of a view. */
export interface BoardViewPicks extends Omit<ViewPicks, 'panel'> {
  titlePicks: TitlePicksStore;
  colorField: FieldPickStore;
  /** Whether the same save sends a new value for this setting. A change of its field then does not clear it. */
  keepsOwn(pick: ViewPick): boolean;
  /** What the changed fields remove from the saved colour. */
  clearedLines(): FieldChangeRow[];
}

export function boardViewPicks(context: ViewPicksContext<'board'>): BoardViewPicks {
  const { fields, sendsFields, editable, openedView } = context;
  const savedColorId = openedView?.board_color_field_id ?? null;
  const titlePicks = createTitlePicks(fields, openedView?.board_title_picks ?? null);
  const colorField = createFieldPick(fields, BOARD_COLOR_TYPES, savedColorId);

  const now = () => ({ titles: titlePicksTokens(titlePicks, fields), color: colorField.getState().picked });
  // Taken from the stores and not from `openedView`, so both sides of a comparison have the same
  // form. It must stay after the creation of the stores and before any pick.
  const opened = now();

  const piece = () => {
    const picks = now();
    // Looked up at the moment of the call, because the fields can change while the settings are
    // open. It stays undefined when the fields are not sent.
    const colorIndex = sendsFields() ? fieldPickIndex(picks.color, fields.getState()) : undefined;
    return boardPicksPiece(opened, { ...picks, colorIndex });
  };

  return {
    titlePicks,
    colorField,
    piece,
    part: {
      stores: [titlePicks, colorField, fields],
      piece,
      dirty() {
        // Picking another colour and then the first one again is not a change, as long as the
        // titles match too.
        const { titles, color } = now();
        return color !== opened.color || !sameTitlePicks(titles, opened.titles);
      },
      blocker: () => null,
      editable,
    },
    keepsOwn: (pick) => boardPicksKeepOwn(pick, colorField.getState().picked !== null),
    // Uses the saved colour, not the picked one, so a new pick does not alter these lines.
    clearedLines: () => boardColorClearedLines(Object.values(fields.getState().drafts), savedColorId),
  };
}
