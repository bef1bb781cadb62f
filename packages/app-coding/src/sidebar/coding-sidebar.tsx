/*
 * Draws the sidebar of the coding app: a title with a button to create an environment, then the
 * conversations grouped by environment, then those that have none. CodingSidebar first finds out
 * which computer this is, and SidebarList then combines environments and conversations into
 * groups. Picking a conversation, starting a draft and creating an environment all run inside
 * openToWrite with CHAT and finish with onPicked, which tells the owner that a choice was made.
 */
import { useAddressWriter } from '@velmora/app-shared/address/use-address-writer';
import { EnvironmentCreateDialog } from '@velmora/app-shared/environments/environment-create-dialog';
import { allRead, failedRead, heldRows, mapRead } from '@velmora/core/async/read';
import { codingDraftPath } from '@velmora/core/coding/coding-address';
import { CODING_SIDEBAR_WORDS as WORDS } from '@velmora/core/coding/coding-words';
import {
  codingConversationsWithoutEnvironment,
  codingEnvironmentGroups,
} from '@velmora/core/coding/folder-groups';
import type { Conversation } from '@velmora/core/conversation/conversation';
import { readOnlyReasonOf } from '@velmora/core/platform/offline-words';
import { useAgentDirectory } from '@velmora/hooks/ai-agent/agent-directory/use-agent-directory';
import { useAiChat } from '@velmora/hooks/ai-agent/chat/ai-chat-context';
import { useAiConversationList, useEnvironments } from '@velmora/hooks/ai-agent/chat/visit/visit-store-hooks';
import { CHAT, openToWrite } from '@velmora/hooks/shared/open-to-write';
import { Button, type ButtonProps } from '@velmora/ui/button/button';
import { ReadFailed } from '@velmora/ui/status/read-failed';
import { DisabledTooltip } from '@velmora/ui/tooltip/disabled-tooltip';
import { TooltipBox } from '@velmora/ui/tooltip/tooltip-box';
import { type ReactNode, useCallback } from 'react';
import { useThisComputer } from '../use-this-computer-id';
import { CodingConversationRows, type CodingConversationRowsProps } from './coding-conversation-row';
import { EnvironmentGroups } from './environment-groups';
import { SidebarSection } from './sidebar-section';
import type { CodingEnvironmentCreate } from './use-coding-environment-create';

export interface CodingSidebarProps {
  environmentCreate: CodingEnvironmentCreate;
  onPicked(): void;
}

export function CodingSidebar({ environmentCreate, onPicked }: CodingSidebarProps) {
  const online = useAiChat((state) => state.online);
  // While the computer is being read there is no list. After a failure the message and the list
  // are both shown, with null as the computer, so the conversations stay reachable.
  const { computer, retry } = useThisComputer();
  // This is false when creating is not offered, and React renders nothing for it. The same element
  // is used in the header and handed to the groups.
  const createButton = environmentCreate.offered && (
    <OnlineButton data-test="coding-create-environment" onClick={environmentCreate.open}>
      {WORDS.createEnvironment}
    </OnlineButton>
  );

  return (
    <div data-test="coding-sidebar" className="flex min-h-0 flex-1 flex-col">
      <div className="flex h-12 shrink-0 items-center justify-between gap-2 border-b border-line pr-3 pl-4">
        <h1 className="text-base font-semibold">{WORDS.title}</h1>
        {createButton}
      </div>
      <TooltipBox options={{ delay: [400, 0] }}>
        <div className="flex min-h-0 flex-1 flex-col gap-3 overflow-y-auto p-2">
          {computer.state === 'failed' && (
            <ReadFailed
              read={failedRead(WORDS.noComputer, retry)}
              againWords={WORDS.retry}
              blockedBy={readOnlyReasonOf(online)}
              size="xs"
              className="px-2"
            />
          )}
          {computer.state !== 'reading' && (
            <SidebarList
              thisComputerId={computer.id ?? null}
              createButton={createButton}
              onPicked={onPicked}
            />
          )}
        </div>
      </TooltipBox>
      {environmentCreate.isOpen && (
        <EnvironmentCreateDialog
          online={online}
          opensPlace
          onClose={environmentCreate.close}
          onCreated={(environment) =>
            openToWrite(() => {
              // The new environment is handed over before onPicked, so the owner hears of the
              // choice only after that.
              environmentCreate.created(environment);
              onPicked();
            }, CHAT)
          }
        />
      )}
    </div>
  );
}

/**
 * Disabled while offline, with the reason as its tooltip. The given props are spread last, so a
 * caller that passes variant, size or disabled replaces the value set here.
 */
function OnlineButton(props: ButtonProps) {
  const online = useAiChat((state) => state.online);
  return (
    <DisabledTooltip content={readOnlyReasonOf(online)}>
      <Button variant="outline" size="toolbar" disabled={!online} {...props} />
    </DisabledTooltip>
  );
}

interface SidebarListProps {
  thisComputerId: string | null;
  createButton: ReactNode;
  onPicked(): void;
}

/**
 * The groups wait until environments and conversations are both known, but the section for
 * conversations without an environment is drawn from whatever rows are already there.
 */
function SidebarList({ thisComputerId, createButton, onPicked }: SidebarListProps) {
  const { environments, computers, isKnown } = useEnvironments((state) => state);
  const conversations = useAiConversationList((state) => state.conversations);
  const areConversationsKnown = useAiConversationList((state) => state.isKnown);
  // An Environment without conversations is called empty, so they must have been read as well.
  const read = allRead({
    environments: heldRows(environments, isKnown),
    conversations: heldRows(conversations, areConversationsKnown),
  });
  const selectConversation = useAiChat((state) => state.selectConversation);
  const startDraft = useAiChat((state) => state.startDraft);
  const agents = useAgentDirectory();
  const writer = useAddressWriter();

  // A stable function lets the memoized conversation rows skip rendering. It stays stable only as
  // long as the owner passes the same onPicked.
  const pick = useCallback(
    (conversation: Conversation) => {
      openToWrite(() => {
        // The result is not awaited, so onPicked runs at once and does not wait for the
        // conversation to load.
        void selectConversation(conversation);
        onPicked();
      }, CHAT);
    },
    [selectConversation, onPicked],
  );

  return (
    <>
      <EnvironmentGroups
        groups={mapRead(read, ({ environments }) =>
          codingEnvironmentGroups(environments, computers, conversations, { thisComputerId }),
        )}
        agents={agents}
        onPick={pick}
        onStartIn={(id) =>
          openToWrite(() => {
            // The draft is started before the address is written, so the address never names a
            // draft that has not been started. With replace set to false, the current address is
            // not overwritten.
            startDraft(id);
            writer.write(codingDraftPath(id), { replace: false });
            onPicked();
          }, CHAT)
        }
        createEnvironmentButton={createButton}
      />
      <ConversationsWithoutEnvironment
        conversations={codingConversationsWithoutEnvironment(conversations)}
        agents={agents}
        onPick={pick}
      />
    </>
  );
}

function ConversationsWithoutEnvironment(props: CodingConversationRowsProps) {
  // Without this check the section title would stand above an empty list.
  if (props.conversations.length === 0) return null;
  return (
    <SidebarSection title={WORDS.withoutEnvironment} testId="coding-without-environment">
      <CodingConversationRows {...props} />
    </SidebarSection>
  );
}
