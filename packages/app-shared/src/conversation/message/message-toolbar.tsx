import { cn } from '@velmora/core/look/cn';
import type { ActionMenuRow } from '@velmora/core/form/action-menu-row';
import { IconButton } from '@velmora/ui/button/icon-button';
import { ActionMenu } from '@velmora/ui/menu/action-menu';
import { useState } from 'react';
import { ConversationIcon } from '../conversation-icon';
import { ADD_REACTION_WORDS } from '../reactions/message-reactions';

const MORE_CLASS =
  'inline-flex size-7 cursor-pointer items-center justify-center rounded-md text-muted transition-colors hover:bg-surface-hover hover:text-ink aria-expanded:bg-surface-press';

export interface MessageToolbarProps {
  showThread: boolean;
  onReply?: () => void;
  /** Called with the rectangle of the pressed button. */
  onReact: (box: DOMRect) => void;
  moreActions?: readonly ActionMenuRow[];
}

/**
 * The toolbar at the top right corner of a message. The element around it must have the classes `group/message
 * relative`.
 */
export function MessageToolbar({ showThread, onReply, onReact, moreActions = [] }: MessageToolbarProps) {
  const [menuOpen, setMenuOpen] = useState(false);
  const rows = moreActions.map((row) => {
    if (!row.run) return row;
    const { run } = row;
    return {
      ...row,
      run() {
        setMenuOpen(false);
        run();
      },
    };
  });

  return (
    // It is hidden only by its opacity, so that the picker can return the focus to its button. It receives the mouse
    // before it has faded in, because a quick pointer would otherwise reach what is behind it, and hide the toolbar
    // again.
    <div
      className={cn(
        'absolute -top-3 right-2 z-10 flex rounded-lg border border-line bg-surface-2 p-0.5 shadow-sm transition-opacity duration-150 starting:opacity-0',
        !menuOpen &&
          'pointer-events-none opacity-0 group-hover/message:pointer-events-auto group-hover/message:opacity-100 group-focus-visible/message:opacity-100 has-focus-visible:opacity-100',
      )}
    >
      <IconButton
        label={ADD_REACTION_WORDS}
        data-tip={ADD_REACTION_WORDS}
        onClick={(event) => onReact(event.currentTarget.getBoundingClientRect())}
      >
        <ConversationIcon name="emoji" />
      </IconButton>
      {showThread && (
        <IconButton label="回覆串" data-tip="回覆串" onClick={() => onReply?.()}>
          <ConversationIcon name="thread" />
        </IconButton>
      )}
      {rows.length > 0 && (
        <ActionMenu
          open={menuOpen}
          onOpenChange={setMenuOpen}
          trigger={<ConversationIcon name="more-vertical" />}
          triggerLabel="更多"
          triggerClassName={MORE_CLASS}
          rows={rows}
        />
      )}
    </div>
  );
}
