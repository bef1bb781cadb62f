import { SEND_BOX_SETTINGS_WORDS as WORDS } from '@velmora/core/ai-agent/send-box/send-box-settings';
import { useOfferedAgents } from '@velmora/hooks/ai-agent/agent-directory/use-agent-directory';
import { useAiChat } from '@velmora/hooks/ai-agent/chat/ai-chat-context';
import { useAiAgentChatConfig } from '@velmora/hooks/ai-agent/chat/page/ai-agent-chat-environment';
import { useSendBoxSettings } from '@velmora/hooks/ai-agent/chat/send-box/use-send-box-settings';
import type { TaskModeToggle } from '@velmora/hooks/ai-agent/chat/send-box/use-task-mode-toggle';
import { useLatePart } from '@velmora/shell/frame/late-part/use-late-part';
import { PopoverPanel } from '@velmora/ui/menu/popover-panel';
import { useSubmenuList } from '@velmora/ui/menu/use-submenu-list';
import { Tooltip } from '@velmora/ui/tooltip/tooltip';
import { useState } from 'react';
import { ConversationIcon } from '../../../conversation/conversation-icon';
import { useEnvironmentPlaces } from '../../../environments/use-environment-places';
import { useRefusalToast } from '../../../hooks/use-refusal-toast';
import { EnvironmentChoices } from './environment-choices';
import { PickMenuChoices } from './pick-menu-choices';
import { SettingRow } from './setting-row';

const loadCreateDialog = () => import('../../../environments/environment-create-dialog');

export interface SendBoxSettingsButtonProps {
  taskMode: TaskModeToggle;
  coding: boolean;
  onChooseModel(model: string): void;
  onChooseThinkingLevel(level: string): void;
  readOnlyReason: string | null;
}

/** Names the model that the next message goes with, and opens the menu of all its settings. */
export function SendBoxSettingsButton({
  taskMode,
  coding,
  onChooseModel,
  onChooseThinkingLevel,
  readOnlyReason: blockedBy,
}: SendBoxSettingsButtonProps) {
  const { thinkingLevels = [], allThinkingLevels } = useAiAgentChatConfig();
  const offered = useOfferedAgents();
  const { settings, menus, chosen, pick } = useSendBoxSettings({
    taskMode,
    coding,
    offered,
    offer: { thinkingLevels, allThinkingLevels },
  });
  const showRefusal = useRefusalToast();
  const [isOpen, setOpen] = useState(false);
  const { rowOf } = useSubmenuList(isOpen);
  const online = useAiChat((state) => state.online);
  const mayCreate = useEnvironmentPlaces().length > 0;
  const [isCreating, setCreating] = useState(false);
  const late = useLatePart(loadCreateDialog, isCreating, () => setCreating(false));

  function openCreateDialog(): void {
    setOpen(false);
    setCreating(true);
  }

  const choices = {
    'task-mode': null,
    environment: (
      <EnvironmentChoices
        chosen={chosen}
        pick={pick}
        onRefused={showRefusal}
        onCreate={mayCreate ? openCreateDialog : undefined}
        blockedBy={blockedBy}
      />
    ),
    model: (
      <PickMenuChoices
        menu={menus.model}
        label={WORDS.model}
        testId="model-menu"
        onPick={onChooseModel}
        blockedBy={blockedBy}
      />
    ),
    'thinking-level': (
      <PickMenuChoices
        menu={menus.thinking}
        label={WORDS.thinkingLevel}
        testId="thinking-menu"
        onPick={onChooseThinkingLevel}
        blockedBy={blockedBy}
      />
    ),
  };

  const button = (
    <Tooltip content={isOpen ? null : settings.tooltip}>
      <span className="flex min-w-0">
        <PopoverPanel
          open={isOpen}
          onOpenChange={setOpen}
          side="top"
          align="start"
          sideOffset={6}
          className="max-h-[min(24rem,var(--radix-popper-available-height))] w-72 p-1"
          trigger={
            <button
              type="button"
              aria-label={`${WORDS.button}：${settings.summary}`}
              className="flex h-7 min-w-0 cursor-pointer items-center gap-1.5 rounded-md px-1.5 text-xs text-muted transition-colors hover:bg-surface-hover hover:text-ink data-[state=open]:bg-surface-hover"
            >
              <ConversationIcon name="settings" />
              <span className="truncate">{settings.buttonWords}</span>
              <ConversationIcon name="chevron-down" size="3" />
            </button>
          }
        >
          {settings.rows.map((row) => (
            <SettingRow key={row.key} row={row} taskMode={taskMode} submenu={rowOf(row.key)}>
              {choices[row.key]}
            </SettingRow>
          ))}
        </PopoverPanel>
      </span>
    </Tooltip>
  );

  return (
    <>
      {settings.rows.length > 0 && button}
      {isCreating && late && (
        <late.EnvironmentCreateDialog
          online={online}
          onClose={() => setCreating(false)}
          onCreated={({ id, name }) => {
            setCreating(false);
            void pick.choose({ id, name }).then(showRefusal);
          }}
        />
      )}
    </>
  );
}
