/*
 * Draws one group as a table body of its own, with a heading that folds it, its lines, a button
 * for more rows and its statistics. It holds no state: a press sends the group's token to the
 * parent, and the result comes back as new props. Folding removes the lines and the button, while
 * the heading and the statistics remain. Because the component is memoized, a parent that passes
 * new handlers or a new layout object on each render makes the whole group render again.
 */
import { GroupName } from '@velmora/app-shared/custom-table/row-order/group-name';
import { RowsNearView } from '@velmora/app-shared/layout/rows-near-view/rows-near-view';
import type { CustomDataRow } from '@velmora/core/custom-data/row/custom-data-row';
import type { CustomTableField } from '@velmora/core/custom-table/field/custom-table-field';
import { groupNameOf } from '@velmora/core/custom-table/row-grouping/row-group';
import {
  GROUP_HEADING_WORDS,
  groupCountWords,
  SORT_MENU_WORDS,
} from '@velmora/core/custom-table/row-order/sort-menu-words';
import { GRID_WORDS } from '@velmora/core/dataset/grid-words';
import type { StatisticLine } from '@velmora/core/dataset/statistics/statistic-line';
import type { DrawnGroup } from '@velmora/hooks/custom-data/rows-list/drawn-groups';
import { Button } from '@velmora/ui/button/button';
import { Icon } from '@velmora/ui/button/icon';
import { StatusText } from '@velmora/ui/form/status-text';
import { memo, type ReactNode } from 'react';
import type { NearColumns } from './columns/use-near-columns';
import { LINE_CLASS, LINE_HEIGHT } from './grid-looks';
import { GridLine } from './line/grid-line';
import { StatisticRow } from './line/statistic-row';
import type { LineHandlers, LineLayout } from './row-grid-props';

interface GroupSectionProps {
  group: DrawnGroup;
  field: CustomTableField;
  layout: LineLayout;
  near: NearColumns;
  handlers: LineHandlers;
  wordsOf: (row: CustomDataRow) => string;
  isFolded: boolean;
  onFold: (token: string) => void;
  onMore: (token: string) => void;
  /**
   * Null leaves out the statistic row of the group.
   */
  line: StatisticLine | null;
}

/** One Row Group: its heading, its lines and its own statistics. */
export const GroupSection = memo(function GroupSection(props: GroupSectionProps) {
  const { group, field, layout, near, handlers, wordsOf, isFolded, onFold, onMore, line } = props;
  // `count` can be missing, and the heading then shows the number of rows read so far. With 20
  // rows read and no count it says 20, while a count of 0 is kept as 0.
  const { token, rows, count, tail } = group;
  // Used only for the data attributes, where a group without a key gets an empty string. Folding
  // and reading more go by `token`.
  const key = group.key ?? '';
  const columnCount = layout.columns.length + 1;

  // The click handler is on the whole line, and the button has none. A press on the button, also
  // from the keyboard, bubbles up to the line; a second handler on the button would fold and
  // unfold the group in one press.
  const heading = (
    <tr
      data-test="group-heading"
      data-group={key}
      data-folded={isFolded}
      onClick={() => onFold(token)}
      className={`${LINE_CLASS} cursor-pointer`}
    >
      <WholeLine columnCount={columnCount}>
        <button
          type="button"
          data-test="group-fold"
          aria-label={isFolded ? SORT_MENU_WORDS.unfold : SORT_MENU_WORDS.fold}
          aria-expanded={!isFolded}
          className="inline-flex size-5 cursor-pointer items-center justify-center rounded-sm text-muted"
        >
          <Icon name={isFolded ? 'chevronRight' : 'chevronDown'} />
        </button>
        <GroupName naming={groupNameOf(field, group)} />
        <span data-test="group-count" className="shrink-0 text-xs text-muted">
          {groupCountWords(count ?? rows.length)}
        </span>
      </WholeLine>
    </tr>
  );
  // After a failed read the same button stays below the error message, so pressing it again is the
  // retry. A folded group offers neither, whatever its `tail` is.
  const hasMore = !isFolded && (tail === 'more' || tail === 'failed');

  // Heading and closing rows are passed as `before` and `after`, so they share one table body with
  // the lines. Each line asks for its own pieces by row id, because they may differ from the
  // `near.pieces` that the statistic row uses.
  return (
    <RowsNearView
      as="tbody"
      usualHeight={LINE_HEIGHT}
      data-test="group-section"
      data-group={key}
      rows={isFolded ? NO_ROWS : rows}
      wordsOf={wordsOf}
      columnCount={columnCount}
      before={heading}
      after={
        <>
          {hasMore && (
            <tr className={LINE_CLASS}>
              <WholeLine columnCount={columnCount}>
                {tail === 'failed' && <StatusText tone="error">{GRID_WORDS.readFailed}</StatusText>}
                <Button variant="link" data-test="group-more" onClick={() => onMore(token)}>
                  {GROUP_HEADING_WORDS.more}
                </Button>
              </WholeLine>
            </tr>
          )}
          {line && (
            <StatisticRow
              pieces={near.pieces}
              line={line}
              looks={layout.looks}
              data-test="group-statistic-line"
            />
          )}
        </>
      }
    >
      {(row) => (
        <GridLine
          key={row.id}
          row={row}
          layout={layout}
          pieces={near.piecesOfLine(row.id)}
          handlers={handlers}
        />
      )}
    </RowsNearView>
  );
});

/**
 * One shared array, so that a folded group passes the same object on each render; a literal in the
 * JSX would be a new one every time.
 */
const NO_ROWS: readonly CustomDataRow[] = [];

/** Its text stays at the left edge while the grid scrolls horizontally. */
const WholeLine = ({ columnCount, children }: { columnCount: number; children: ReactNode }) => (
  <td colSpan={columnCount} className="h-9 border-b border-line p-0">
    <div className="sticky left-0 flex w-fit max-w-sm items-center gap-2 px-2.5">{children}</div>
  </td>
);
