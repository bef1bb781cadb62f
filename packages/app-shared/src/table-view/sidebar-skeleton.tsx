import { SkeletonBar } from '@velmora/ui/status/skeleton';

const SKELETON_NAMES = 4;

/**
 * The placeholder for the list in an app's sidebar, until it is read for the first time. The shell also shows it while
 * the app's code loads.
 */
export function SidebarSkeleton() {
  return (
    <div data-test="sidebar-skeleton" aria-busy="true">
      {Array.from({ length: SKELETON_NAMES }, (_, line) => (
        <div key={line} data-test="skeleton-line" className="flex h-8 items-center px-2">
          <SkeletonBar at={line} />
        </div>
      ))}
    </div>
  );
}
