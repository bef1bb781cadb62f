import { SkeletonBar } from '@velmora/ui/status/skeleton';

const SKELETON_NAMES = 4;

/** The placeholder for the list of views, while it is read for the first time. It is part of the shell's code. */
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
