import type { ReactNode } from 'react';

import { cn } from '@velmora/core/look/cn';
import { IconButton } from '@velmora/ui/button/icon-button';

import { ConversationIcon } from '../../conversation/conversation-icon';

const SIDE_PANEL_TITLE = '對話資訊';
export const SIDE_PANEL_CLOSE_LABEL = '關閉面板';

export interface SidePanelProps {
  onClose(): void;
  className?: string;
  children?: ReactNode;
}

/** The panel at the right of a conversation. Its parent must be a flex row. */
export function SidePanel({ onClose, className, children }: SidePanelProps) {
  return (
    // This must not be an `aside`, because the page transition takes the first `aside` of the page for the app's list.
    <section
      aria-label={SIDE_PANEL_TITLE}
      data-test="side-panel"
      className={cn(
        'flex h-full min-w-0 flex-1 flex-col border-l border-line bg-surface-4 lg:w-80 lg:flex-none',
        className,
      )}
    >
      <div className="flex h-12 shrink-0 items-center justify-between border-b border-line pr-3 pl-4">
        <h3 className="font-semibold">{SIDE_PANEL_TITLE}</h3>
        <IconButton label={SIDE_PANEL_CLOSE_LABEL} data-test="side-panel-close" onClick={() => onClose()}>
          <ConversationIcon name="close" size="5" />
        </IconButton>
      </div>
      <div className="relative min-h-0 flex-1 overflow-y-auto">{children}</div>
    </section>
  );
}
