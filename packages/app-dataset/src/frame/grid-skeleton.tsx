import { SkeletonBar } from '@velmora/ui/status/skeleton';

/** The widths of the grid's own first columns: the checkboxes, the buttons that open a row, 標題 and some fields. */
const VALUELESS_WIDTHS = [36, 36];
const COLUMN_WIDTHS = [240, 150, 190, 130, 180];
const LINE_COUNT = 4;

const CELL_CLASS = 'flex h-9 shrink-0 items-center border-r border-b border-line';

/**
 * The placeholder for the grid, until it is known which view is shown. Its code is loaded with the shell, before that
 * of the 資料集.
 */
export function GridSkeleton() {
  return (
    <div data-test="grid-skeleton" aria-busy="true" className="w-max min-w-full">
      <div className="flex bg-surface-4">
        {[...VALUELESS_WIDTHS, ...COLUMN_WIDTHS].map((width, at) => (
          <div key={at} style={{ width }} className={CELL_CLASS} />
        ))}
        <div className="h-9 grow border-b border-line" />
      </div>
      {Array.from({ length: LINE_COUNT }, (_, line) => (
        <div key={line} className="flex">
          {VALUELESS_WIDTHS.map((width, at) => (
            <div key={at} style={{ width }} className={CELL_CLASS} />
          ))}
          {COLUMN_WIDTHS.map((width, at) => (
            <div key={at} style={{ width }} className={`${CELL_CLASS} px-2.5`}>
              <SkeletonBar at={line * COLUMN_WIDTHS.length + at} />
            </div>
          ))}
          <div className="h-9 grow border-b border-line" />
        </div>
      ))}
    </div>
  );
}
