import type { GridColumn } from '@velmora/core/dataset/columns/grid-column';
import type { FarRun } from '../columns/use-near-columns';

interface FarCellsProps {
  far: readonly FarRun[];
  className: string;
  /** Returns the text in the cells of these columns, by which the Find Bar finds them. */
  wordsOf?: (columns: readonly GridColumn[]) => string;
}

/** Reserves the space of distant cells. Their text is near its column, since the Find Bar scrolls to it. */
export const FarCells = ({ far, className, wordsOf }: FarCellsProps) => (
  <td colSpan={far.reduce((sum, { columns }) => sum + columns.length, 0)} className={className}>
    {wordsOf && (
      <div className="flex h-5 whitespace-pre text-transparent [content-visibility:auto]">
        {far.map(({ columns, width }) => (
          <span key={columns[0]!.id} style={{ flexGrow: width }} className="min-w-0 basis-0 overflow-clip">
            {wordsOf(columns)}
          </span>
        ))}
      </div>
    )}
  </td>
);
