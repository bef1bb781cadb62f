import { SkeletonBar } from '@velmora/ui/status/skeleton';

const DAYS = Array.from({ length: 42 }, (_, day) => day);

/**
 * Shown in place of the month or the list until it is known which views are picked. Its code is loaded with the shell,
 * before that of the calendar.
 */
export const MonthSkeleton = () => (
  <div data-test="month-skeleton" aria-busy="true">
    <div className="hidden pt-4 lg:block">
      <div className="flex h-18 items-center">
        <SkeletonBar at={1} className="h-5 max-w-40" />
      </div>
      <div className="mt-6 grid grid-cols-7 border-t border-line">
        {DAYS.map((day) => (
          <div key={day} className="aspect-[81/70] border-r border-b border-line nth-[7n]:border-r-0" />
        ))}
      </div>
    </div>
    <div className="space-y-6 pt-11 lg:hidden">
      {DAYS.slice(0, 6).map((line) => (
        <SkeletonBar key={line} at={line} />
      ))}
    </div>
  </div>
);
