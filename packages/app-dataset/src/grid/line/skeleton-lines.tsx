import { holdsNoValue, type GridColumn } from '@velmora/core/dataset/columns/grid-column';
import { SkeletonBar } from '@velmora/ui/status/skeleton';
import { LINE_CLASS, SKELETON_CELL_CLASS, SLACK_CELL_CLASS, type CellLooks } from '../grid-looks';
import { LineCell } from './line-cell';

export const FIRST_SKELETON_LINE_COUNT = 4;
export const BATCH_SKELETON_LINE_COUNT = 3;

interface SkeletonLinesProps {
  columns: readonly GridColumn[];
  looks: CellLooks;
  count: number;
  'data-test': string;
}

/** Placeholders for rows that are being read. */
export function SkeletonLines({ columns, looks, count, 'data-test': testId }: SkeletonLinesProps) {
  return Array.from({ length: count }, (_, line) => (
    <tr key={line} data-test={testId} className={LINE_CLASS}>
      {columns.map((column, at) => (
        <LineCell
          key={column.id}
          columnId={column.id}
          look={looks.get(column.id)?.line}
          className={SKELETON_CELL_CLASS}
        >
          {!holdsNoValue(column) && <SkeletonBar at={line * columns.length + at} />}
        </LineCell>
      ))}
      <td className={SLACK_CELL_CLASS} />
    </tr>
  ));
}
