/*
 * Shows two selects for the look of a board's cards, one for the title and one for the color. Both
 * work on picks that the caller owns and on the field list edited in the same dialog, so the panel
 * keeps no state of its own.
 */
import { FieldPickSelect } from '@velmora/app-shared/custom-table/picks/field-pick-select';
import { TitlePickSelect } from '@velmora/app-shared/custom-table/picks/title-pick-select';
import { BOARD_COLOR_TYPES, BOARD_PICKS_WORDS } from '@velmora/core/board/views/board-picks';
import type { BoardViewPicks } from '@velmora/hooks/board/view-box/board-view-picks';
import { useFieldPick } from '@velmora/hooks/table-view/picks/field-pick-store';
import type { FieldsStore } from '@velmora/hooks/table-view/picks/title-picks-store';
import { StatusText } from '@velmora/ui/form/status-text';

interface BoardViewPicksPanelProps {
  /**
   * Narrowed to the two picks that the panel reads, so a caller need not supply the rest.
   */
  picks: Pick<BoardViewPicks, 'titlePicks' | 'colorField'>;
  /** The field list that is edited in the same dialog. */
  fields: FieldsStore;
  canEdit: boolean;
}

/** The additional settings of a board in 基本設定: how its cards look. */
export function BoardViewPicksPanel({ picks, fields, canEdit }: BoardViewPicksPanelProps) {
  const { titlePicks, colorField } = picks;
  // The hook and the select get the same `BOARD_COLOR_TYPES`, so that the hint about missing
  // choices agrees with what the select offers.
  const { hasChoices } = useFieldPick(colorField, fields, BOARD_COLOR_TYPES);
  // Without `canEdit` both selects are disabled, but the color hint does not depend on it.
  return (
    <>
      <TitlePickSelect
        label={BOARD_PICKS_WORDS.title}
        picks={titlePicks}
        fields={fields}
        disabled={!canEdit}
        id="board-title-select"
        dataTest="board-title-select"
      />
      <FieldPickSelect
        label={BOARD_PICKS_WORDS.color}
        pick={colorField}
        fields={fields}
        types={BOARD_COLOR_TYPES}
        disabled={!canEdit}
        dataTest="board-color-select"
      >
        {!hasChoices && (
          <StatusText size="xs" data-test="board-color-hint">
            {BOARD_PICKS_WORDS.noColorChoice}
          </StatusText>
        )}
      </FieldPickSelect>
    </>
  );
}
