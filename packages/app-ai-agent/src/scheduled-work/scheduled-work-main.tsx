/*
 * Lays out the main area of the scheduled work tab: a header that stays in place, and below it
 * either the given content in a scrolling column or a line asking the user to pick something.
 */
import type { ReactNode } from 'react';

import { ConversationIcon } from '@velmora/app-shared/conversation/conversation-icon';
import { SCHEDULED_WORK_TITLE } from '@velmora/core/ai-agent/scheduled-work/scheduled-work-words';
import { IconButton } from '@velmora/ui/button/icon-button';
import { StatusText } from '@velmora/ui/form/status-text';

export function ScheduledWorkMain({
  onOpenMobileSidebar,
  children,
}: {
  /**
   * Called by the menu button, which is hidden from the `md` width upwards.
   */
  onOpenMobileSidebar(): void;
  /**
   * Pass null or nothing when no work is open. An element that renders nothing still counts as
   * content, and would give an empty column instead of the line.
   */
  children?: ReactNode;
}) {
  return (
    <div className="flex h-full min-w-0 flex-1 flex-col">
      <header className="flex h-12 shrink-0 items-center gap-2 border-b border-line px-4">
        <IconButton
          label="開啟排程工作列表"
          data-test="scheduled-work-menu"
          className="md:hidden"
          onClick={() => onOpenMobileSidebar()}
        >
          <ConversationIcon name="menu" size="5" />
        </IconButton>
        <h2 className="text-base font-semibold">{SCHEDULED_WORK_TITLE}</h2>
      </header>
      {children ? (
        <div className="relative min-h-0 flex-1 overflow-y-auto">
          <div className="mx-auto max-w-2xl p-4 lg:p-6">{children}</div>
        </div>
      ) : (
        <StatusText data-test="scheduled-work-pick" className="m-auto px-4">
          選擇一個排程工作查看內容。
        </StatusText>
      )}
    </div>
  );
}
