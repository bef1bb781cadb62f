/*
 * Shows one page of a list as a table with pagination, or a text where there are no rows. The page
 * brings the plan, the rows and the meta data, and `controls` receives sorting, row actions and
 * page changes. `SteadyRows` sits between the table and its lines, so it decides the order in
 * which they appear.
 */
import type { ListPage } from '@velmora/core/list-table/list-answer';
import type { ListTableControls } from '@velmora/hooks/list-table/list-table-controls';
import { StatusText } from '@velmora/ui/form/status-text';
import { TooltipBox } from '@velmora/ui/tooltip/tooltip-box';
import { SteadyRows } from '../layout/steady-rows';
import { TABLE_BOX_CLASS } from './cell-class';
import { ListPagination } from './list-pagination';
import { type CellDrawings, ListRowLine } from './list-row-line';
import { ListTableHead } from './list-table-head';

export interface ListRowsProps {
  page: ListPage;
  controls: ListTableControls;
  renderCell?: CellDrawings;
}

export function ListRows({ page: { table, data, meta }, controls, renderCell }: ListRowsProps) {
  // A list with no rows at all needs neither headings nor pagination.
  if (meta.total === 0) return <StatusText className="py-10 text-center">{table.empty_text}</StatusText>;

  // A page can be empty although the total is not, as when page 4 is asked for and 41 rows fill
  // three pages of 20. The pagination stays, so that the person can go back.
  return (
    <>
      {data.length === 0 ? (
        <StatusText className="py-10 text-center">這一頁沒有資料，請回到前面的頁次。</StatusText>
      ) : (
        <TooltipBox>
          <div className={TABLE_BOX_CLASS}>
            <table className="w-full text-sm">
              <ListTableHead plan={table} order={controls.order} onSort={controls.sort} />
              <SteadyRows as="tbody" rows={data}>
                {(row) => (
                  <ListRowLine
                    key={row.id}
                    plan={table}
                    row={row}
                    renderCell={renderCell}
                    onPress={controls.press}
                  />
                )}
              </SteadyRows>
            </table>
          </div>
        </TooltipBox>
      )}
      <ListPagination meta={meta} onPage={controls.toPage} />
    </>
  );
}
