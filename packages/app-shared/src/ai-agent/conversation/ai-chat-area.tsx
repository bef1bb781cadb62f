/*
 * Composes the chat column: the header, then either the agent picker of an empty draft or the
 * messages, then the send box, and the search and share dialogs on top. State comes from the chat
 * stores and is passed down, while the hooks for the task's work and for the send box supply what
 * several children need together. The messages and both dialogs come from a module that is loaded
 * separately, so each of them has to wait for it. One `messageList` ref connects the list with the
 * send box and the search.
 */
import type { LookOutcome } from '@velmora/core/ai-agent/conversation/ai-conversation-list';
import { cn } from '@velmora/core/look/cn';
import { keepFocusInText } from '../../editor/keep-focus';
import { readOnlyReasonOf } from '@velmora/core/platform/offline-words';
import {
  useAgentDirectory,
  useOfferedAgents,
} from '@velmora/hooks/ai-agent/agent-directory/use-agent-directory';
import { useAiChat, useAiChatStores } from '@velmora/hooks/ai-agent/chat/ai-chat-context';
import { keepOfferedPick } from '@velmora/hooks/ai-agent/chat/send-box/draft-agent';
import { useTaskWork } from '@velmora/hooks/ai-agent/chat/task/use-task-work';
import { useAiConversationList, useAiMessages } from '@velmora/hooks/ai-agent/chat/visit/visit-store-hooks';
import { useOnChange } from '@velmora/hooks/shared/use-on-change';
import { useLateArea } from '@velmora/shell/frame/late-part/use-late-part';
import { NotLoaded } from '@velmora/shell/screens/not-loaded';
import { useWorkspaceServices } from '@velmora/shell/services/workspace-services-context';
import { type ReactNode, useEffect, useRef, useState } from 'react';
import { ChatHeader } from '../../conversation/header/chat-header';
import type { MessageListHandle } from '../../conversation/list/message-list';
import { useUnsentIn } from '../../conversation/send-box/use-unsent-messages';
import { useReadAloudFailureToast } from './messages/use-read-aloud-failure-toast';
import { DraftAgentPicker } from './picker/draft-agent-picker';
import { AiSendBox } from './send-box/ai-send-box';
import { useAiSendBoxPlace } from './send-box/use-ai-send-box-place';
import { useAiSendBox } from './send-box/use-ai-send-box';

/**
 * The import runs only when this is called. It is defined outside the component, so the function
 * is the same one on each render.
 */
const loadLateParts = () => import('./late-parts');

export interface AiChatAreaProps {
  /** The result of looking up the conversation in the address. Null until it is known. */
  entry: LookOutcome | null;
  /**
   * This, `sidePanel` and `browserMenu` are not read in `AiChatArea`. They reach `ChatHeader`
   * through the rest props.
   */
  onOpenMobileSidebar(): void;
  /** Hides the chat area if the window is too narrow for both it and the Side Panel. */
  yieldsToPanel?: boolean;
  sidePanel?: { open: boolean; onToggle(): void };
  browserMenu?: ReactNode;
  variant?: 'ai-agent' | 'coding';
  /** The reason why nothing may be sent. */
  sendBlockedBy?: string | null;
}

/** The open conversation, or the draft of a new one: header, messages and send box. Its parent must be a flex row. */
export function AiChatArea({
  entry,
  yieldsToPanel = false,
  variant = 'ai-agent',
  sendBlockedBy = null,
  ...header
}: AiChatAreaProps) {
  const { parts, chat } = useAiChatStores();
  const open = useAiChat((state) => state.activeConversation);
  const isDraft = useAiChat((state) => state.isDraft);
  const selectedAgent = useAiChat((state) => state.selectedAgent);
  const online = useAiChat((state) => state.online);
  const hasUnsent = useUnsentIn(useAiSendBoxPlace()).length > 0;
  // True only for a draft with neither messages nor unsent ones. As soon as a first message is
  // written but not yet sent, the message list replaces the picker, so that message has a place to
  // appear.
  const picksAgent = useAiMessages((state) => state.messages.length === 0) && isDraft && !hasUnsent;
  // The site names a conversation after its first reply, and the name arrives on the synced row.
  const title = useAiConversationList(
    ({ conversations }) => (conversations.find(({ id }) => id === open?.id) ?? open)?.title ?? null,
  );
  const agents = useAgentDirectory();
  const offered = useOfferedAgents();
  const toast = useWorkspaceServices()?.toast;

  // Empty while no conversation is open, so it can be compared with the id stored in `dialog`
  // without a case for null.
  const openId = open?.id ?? '';
  // A dialog closes with the conversation for which it was opened, because that can be deleted on another device.
  const [dialog, setDialog] = useState<{ kind: 'search' | 'share'; conversationId: string } | null>(null);
  const closeDialog = () => setDialog(null);
  useOnChange(openId, closeDialog);
  // Compared during the render as well, so a dialog does not show for the wrong conversation even
  // before `closeDialog` has taken effect. With a dialog stored for `a` and `b` now open, this is
  // null.
  const shown = dialog?.conversationId === openId ? dialog.kind : null;
  const messageList = useRef<MessageListHandle>(null);
  // With neither an open conversation nor a draft, the column stays in the layout but is empty.
  const drawn = open !== null || isDraft;
  const coding = variant === 'coding';
  // Can be the late parts, the word `failed`, or empty while they load. The body below tells the
  // three apart: the parts, `NotLoaded`, or nothing.
  const lateParts = useLateArea(loadLateParts, !picksAgent);
  // The dialogs need only the loaded parts, so a failure counts as absence here and no dialog is
  // drawn. The message area reports the failure.
  const late = lateParts === 'failed' ? null : lateParts;

  const { workStatus, workStop } = useTaskWork((notice) => toast?.show({ title: notice }));
  // `draftIsEmpty` gets the same value that chooses the picker, so the send box and the area above
  // it agree on whether the draft has begun.
  const sendBox = useAiSendBox({
    entry,
    agents,
    offered,
    drawn,
    draftIsEmpty: picksAgent,
    coding,
    messageList,
  });
  useReadAloudFailureToast();
  // Runs again when the list of offered agents changes, not just once for each draft. The arrow
  // returns the result of `keepOfferedPick`, so React would use a returned function as the
  // cleanup.
  useEffect(() => keepOfferedPick(chat, offered), [chat, offered]);

  return (
    <div
      data-test="ai-main-area"
      onMouseDown={keepFocusInText}
      className={cn('flex h-full min-w-0 flex-1 flex-col', yieldsToPanel && 'max-lg:hidden')}
    >
      {drawn && (
        <>
          <ChatHeader
            {...header}
            conversation={open && { ...open, title }}
            isDraftAi={isDraft}
            selectedAgent={selectedAgent}
            agents={agents}
            currentUserId={parts.currentUser.id}
            readOnlyReason={readOnlyReasonOf(online)}
            onSearch={() => setDialog({ kind: 'search', conversationId: openId })}
            onOpenShare={
              open?.type === 'ai' ? () => setDialog({ kind: 'share', conversationId: openId }) : undefined
            }
            onToggleStar={() => void chat.getState().toggleStar()}
            onToggleArchive={() => void chat.getState().toggleArchive()}
          />
          <div className="flex min-h-0 flex-1 flex-col">
            {picksAgent ? (
              <DraftAgentPicker offered={offered} coding={coding} />
            ) : lateParts === 'failed' ? (
              <NotLoaded />
            ) : (
              late && (
                <late.AiChatMessages messageList={messageList} agents={agents} workStatus={workStatus} />
              )
            )}
          </div>
          <AiSendBox
            sendBox={sendBox}
            entry={entry}
            coding={coding}
            sendBlockedBy={sendBlockedBy}
            workStop={workStop}
            messageList={messageList}
          />
        </>
      )}
      {late && shown === 'search' && (
        <late.AiMessageSearch
          conversationId={openId}
          senderContext={{ isDraftAIConversation: false, activeConversation: open, agents }}
          onClose={closeDialog}
          onSelect={({ id }) => messageList.current?.scrollToMessage(id)}
        />
      )}
      {late && shown === 'share' && open && <late.ShareModal conversation={open} onClose={closeDialog} />}
    </div>
  );
}
