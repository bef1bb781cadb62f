import { cn } from '@velmora/core/look/cn';
import type { CSSProperties } from 'react';
import { useStore } from 'zustand';
import type { StoreApi } from 'zustand/vanilla';
import type { LoadingBarState } from './loading-bar-store';

/**
 * Shows that a navigation takes some time. It lies above the Navigation Rail, which would otherwise cover its left
 * end.
 */
export function LoadingBar({ store }: { store: StoreApi<LoadingBarState> }) {
  const visible = useStore(store, (state) => state.visible);
  const progress = useStore(store, (state) => state.progress);
  return (
    <div
      data-test="loading-bar"
      aria-hidden
      className="pointer-events-none fixed inset-x-0 top-title-bar z-60 h-0.5"
    >
      <div
        style={{ '--loading-progress': `${progress}%` } as CSSProperties}
        className={cn(
          'h-full w-(--loading-progress) bg-primary transition-[width,opacity] duration-200',
          visible ? 'opacity-100' : 'opacity-0',
        )}
      />
    </div>
  );
}
