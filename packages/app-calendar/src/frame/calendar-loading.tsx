import { MainShell } from '@velmora/app-shared/layout/main-shell';
import { SidebarSkeleton } from '@velmora/app-shared/table-view/sidebar-skeleton';
import { CALENDAR_FRAME_SHAPE } from './calendar-frame-shape';
import { MonthSkeleton } from './month-skeleton';

/** Shown in place of the 行事曆 app while its code loads. It looks like the app while that reads its tables and views. */
export const CalendarLoading = () => (
  <MainShell
    {...CALENDAR_FRAME_SHAPE}
    sidebar={
      <div className="px-2 pt-2">
        <SidebarSkeleton />
      </div>
    }
  >
    <MonthSkeleton />
  </MainShell>
);
