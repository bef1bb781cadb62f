import { lastAct } from '@velmora/core/web/press/at-press';
import type { RailLayoutState } from '@velmora/shell/rail/rail-layout';
import { Button } from '@velmora/ui/button/button';
import { Tooltip } from '@velmora/ui/tooltip/tooltip';
import { useSyncExternalStore } from 'react';
import { useStore } from 'zustand';
import type { StoreApi } from 'zustand/vanilla';
import { UPDATE_TEXTS } from '../../shared/update-texts';
import type { VelmoraDesktop } from '../../shared/velmora-desktop';
import { useReadyUpdate } from './follow-ready-update';
import type { PageHistory } from './page-history';
import type { ShellRail } from './shell-rail';
import { STEP_BUTTON_CLASS, TitleBarButton, TOOLTIP_OPTIONS } from './title-bar-button';
import type { TitleBarParts } from './title-bar-parts';

export interface TitleBarProps extends TitleBarParts {
  history: PageHistory;
  shellRail: StoreApi<ShellRail>;
  updates?: VelmoraDesktop['updates'];
}

/**
 * The bar at the window's upper edge. Dragging its empty space moves the window. It can be used while any dialog is
 * open. If the window is too narrow, the menus are cut off rather than the window's buttons.
 */
export function TitleBar({ history, shellRail, updates, leading, menus, windowButtons }: TitleBarProps) {
  return (
    <header
      data-test="title-bar"
      className="pointer-events-auto relative z-100 flex h-title-bar border-b border-line bg-surface text-muted select-none [-webkit-app-region:drag]"
    >
      {leading}
      <div className="flex min-w-0 items-center overflow-x-clip pl-1 [-webkit-app-region:no-drag]">
        <RailButton shellRail={shellRail} />
        <StepButtons history={history} />
        {menus}
      </div>
      <div className="ml-auto flex shrink-0 items-center [-webkit-app-region:no-drag]">
        <UpdateButton updates={updates} />
        {windowButtons}
      </div>
    </header>
  );
}

/** Collapses and expands the navigation rail of the Workspace Shell. Hidden while there is no shell. */
export function RailButton({ shellRail }: { shellRail: StoreApi<ShellRail> }) {
  const layout = useStore(shellRail, (state) => state.layout);
  return layout && <ToggleOf layout={layout} />;
}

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

function StepButtons({ history }: { history: PageHistory }) {
  const canGoBack = useSyncExternalStore(history.onChange, history.canGoBack);
  const canGoForward = useSyncExternalStore(history.onChange, history.canGoForward);
  return (
    <>
      <TitleBarButton
        words="上一頁"
        icon="arrowLeft"
        look={STEP_BUTTON_CLASS}
        disabled={!canGoBack}
        onPress={() => step(history.back)}
      />
      <TitleBarButton
        words="下一頁"
        icon="arrowRight"
        look={STEP_BUTTON_CLASS}
        disabled={!canGoForward}
        onPress={() => step(history.forward)}
      />
    </>
  );
}

/** After a click, the next page may take the focus, such as a chat for its send box. */
function step(go: () => void): void {
  if (!lastAct().isKey && document.activeElement instanceof HTMLElement) document.activeElement.blur();
  go();
}

/** Restarts the program into the new build. Only shown when one is ready. */
export function UpdateButton({ updates }: { updates: VelmoraDesktop['updates'] | undefined }) {
  const ready = useReadyUpdate(updates);
  if (!updates || !ready) return null;
  return (
    <Tooltip content={UPDATE_TEXTS[ready.way].restartTooltip} options={TOOLTIP_OPTIONS}>
      <Button
        size="title-bar"
        data-test="title-bar-update"
        onClick={() => void updates.restartNow()}
        className="mr-2"
      >
        更新
      </Button>
    </Tooltip>
  );
}
