import type { StoreApi } from 'zustand/vanilla';
import type { VelmoraDesktop } from '../../shared/velmora-desktop';
import type { PageHistory } from './page-history';
import { RailButton } from './rail-button';
import type { ShellRail } from './shell-rail';
import { StepButtons } from './step-buttons';
import type { TitleBarParts } from './title-bar-parts';
import { UpdateButton } from './update-button';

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
