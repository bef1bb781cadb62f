/*
 * Draws the settings button of the send box, and loads the panel it opens and the dialog that
 * creates an Environment on demand. `useSendBoxSettings` gives the words on the button, and the
 * panel gets the same view, so the two agree. Two flags steer the flow: the panel's create action
 * closes the panel and opens the dialog, and a created Environment closes the dialog and is chosen
 * at once.
 */
import { SEND_BOX_SETTINGS_WORDS as WORDS } from '@velmora/core/ai-agent/send-box/send-box-settings';
import { useOfferedAgents } from '@velmora/hooks/ai-agent/agent-directory/use-agent-directory';
import { useAiChat } from '@velmora/hooks/ai-agent/chat/ai-chat-context';
import { useAiAgentChatConfig } from '@velmora/hooks/ai-agent/chat/page/ai-chat-start-data';
import { useSendBoxSettings } from '@velmora/hooks/ai-agent/chat/send-box/use-send-box-settings';
import type { TaskModeToggle } from '@velmora/hooks/ai-agent/chat/send-box/use-task-mode-toggle';
import { CHAT, openToWrite } from '@velmora/hooks/shared/open-to-write';
import { useLateDialog, useLatePart } from '@velmora/shell/frame/late-part/use-late-part';
import { Tooltip } from '@velmora/ui/tooltip/tooltip';
import { useId, useRef, useState } from 'react';
import { ConversationIcon } from '../../../conversation/conversation-icon';
import { useRefusalToast } from '../../../toast/use-refusal-toast';

/**
 * Dynamic imports, so the panel and the dialog are not loaded together with the button. At module
 * level the functions stay the same from render to render.
 */
const loadPanel = () => import('./settings-panel');
const loadCreateDialog = () => import('../../../environments/environment-create-dialog');

export interface SendBoxSettingsButtonProps {
  taskMode: TaskModeToggle;
  coding: boolean;
  onChooseModel(model: string): void;
  onChooseThinkingLevel(level: string): void;
  readOnlyReason: string | null;
}

/** Names the model for the next message, and opens the menu of all its settings. */
export function SendBoxSettingsButton({ coding, ...panelProps }: SendBoxSettingsButtonProps) {
  // The default stands in only if the config leaves `thinkingLevels` undefined.
  // `allThinkingLevels` is passed on as it is.
  const { thinkingLevels = [], allThinkingLevels } = useAiAgentChatConfig();
  const offered = useOfferedAgents();
  const view = useSendBoxSettings({
    taskMode: panelProps.taskMode,
    coding,
    offered,
    offer: { thinkingLevels, allThinkingLevels },
  });
  const { settings, pick } = view;
  const showRefusal = useRefusalToast();
  const online = useAiChat((state) => state.online);

  const button = useRef<HTMLButtonElement>(null);
  const buttonId = useId();
  const [isOpen, setOpen] = useState(false);
  // May still be empty while `isOpen` is true, because the panel has to load first. It is
  // therefore checked before it is drawn.
  const panel = useLatePart(loadPanel, isOpen, () => setOpen(false));
  // Kept here and not in the panel, because the panel is closed by the time the dialog is open.
  const [isCreating, setCreating] = useState(false);
  const dialog = useLateDialog(loadCreateDialog, isCreating, () => setCreating(false));

  // Kept apart from the dialog. If the settings have no rows, the button and panel disappear, but
  // a dialog that is already open stays.
  const buttonAndPanel = (
    <>
      <Tooltip content={isOpen ? null : settings.tooltip}>
        <button
          ref={button}
          id={buttonId}
          type="button"
          aria-label={`${WORDS.button}：${settings.summary}`}
          aria-haspopup="dialog"
          aria-expanded={isOpen}
          className="flex h-7 min-w-0 cursor-pointer items-center gap-1.5 rounded-md px-1.5 text-xs text-muted transition-colors hover:bg-surface-hover hover:text-ink aria-expanded:bg-surface-hover"
          onClick={() => setOpen(!isOpen)}
        >
          <ConversationIcon name="settings" />
          <span className="truncate">{settings.buttonWords}</span>
          <ConversationIcon name="chevron-down" size="3" />
        </button>
      </Tooltip>
      {panel && (
        <panel.SettingsPanel
          {...panelProps}
          {...view}
          button={button}
          buttonId={buttonId}
          open={isOpen}
          onOpenChange={setOpen}
          onCreateEnvironment={() => {
            // The dialog takes the place of the panel, so the two are not open together.
            setOpen(false);
            setCreating(true);
          }}
        />
      )}
    </>
  );

  return (
    <>
      {settings.rows.length > 0 && buttonAndPanel}
      {isCreating && dialog && (
        <dialog.EnvironmentCreateDialog
          online={online}
          opensPlace
          onClose={() => setCreating(false)}
          onCreated={({ id, name }) => {
            // Closing the dialog is the step that `openToWrite` runs for the chat, as picking an
            // agent is in the draft's picker.
            openToWrite(() => setCreating(false), CHAT);
            // Creating an Environment does not choose it, so that is done here. The outcome goes
            // to the toast.
            void pick.choose({ id, name }).then(showRefusal);
          }}
        />
      )}
    </>
  );
}
