import { rowsListEndpoints } from '@velmora/core/custom-data/rows-list/rows-list-endpoints';
import { serve } from '../../../kit/serve';
import { rowAnswer } from '../row-answer';
import { createRowReader } from '../row-reader';
import { columnFigures } from './column-figures';
import { findRows } from './find-rows';

const ROWS_PER_BATCH = 100;

export const rowsListRoutes = [
  serve(rowsListEndpoints.rows, ({ person, query }, site) => {
    const reader = createRowReader(site, person.id);
    const { rows, views, viewOf } = findRows(site, reader, query);
    const isBoard = query.grid === 'board';
    const withContent = isBoard || query.with_content === '1';
    const counted =
      query.statistics && query.search ? findRows(site, reader, query, { search: '' }).rows : rows;
    return {
      data: rows
        .slice(query.offset, query.offset + ROWS_PER_BATCH)
        .map((row) => rowAnswer(site, reader, row, { view: viewOf(row), withContent })),
      row_count: isBoard ? null : rows.length,
      ...(query.statistics && views[0] && { statistics: columnFigures(site, reader, views[0], counted) }),
    };
  }),

  serve(rowsListEndpoints.statistics, ({ person, query }, site) => {
    const reader = createRowReader(site, person.id);
    const { rows, views } = findRows(site, reader, query, { search: '' });
    return views[0] ? columnFigures(site, reader, views[0], rows) : {};
  }),
];
