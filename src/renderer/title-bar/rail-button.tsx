/*
 * Draws the button that toggles the navigation rail, from two stores: one holds the layout of the
 * current shell or null, and that layout holds whether the rail is expanded.
 */
import type { RailLayoutState } from '@velmora/shell/rail/rail-layout';
import { useStore } from 'zustand';
import type { StoreApi } from 'zustand/vanilla';
import type { ShellRail } from './shell-rail';
import { STEP_BUTTON_CLASS, TitleBarButton } from './title-bar-button';

/** Collapses and expands the navigation rail of the Workspace Shell. Hidden while there is no shell. */
export function RailButton({ shellRail }: { shellRail: StoreApi<ShellRail> }) {
  const layout = useStore(shellRail, (state) => state.layout);
  return layout && <ToggleOf layout={layout} />;
}

/**
 * A component of its own, because `useStore` needs a layout and a hook must not be called
 * conditionally.
 */
export function ToggleOf({ layout }: { layout: StoreApi<RailLayoutState> }) {
  const expanded = useStore(layout, (state) => state.expanded);
  return (
    <TitleBarButton
      words={expanded ? '收合導覽列' : '展開導覽列'}
      icon={expanded ? 'sidebarCollapse' : 'sidebarExpand'}
      look={STEP_BUTTON_CLASS}
      expanded={expanded}
      testId="title-bar-rail"
      onPress={() => layout.getState().toggle()}
    />
  );
}
