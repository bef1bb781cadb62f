/*
 * Gathers task mode, skills, speech input, the send action and the two settings choices into one
 * object, which the send box takes as its `sendBox` prop. The task mode is made first, because
 * sending needs it too. A chosen model or Thinking Level is handed to the task settings, and the
 * outcome goes to the refusal toast.
 */
import type { LookOutcome } from '@velmora/core/ai-agent/conversation/ai-conversation-list';
import { type PaletteSkill, skillPaletteAgentOf } from '@velmora/core/ai-agent/send-box/skill-palette';
import type { ChatSend, SendOutcome } from '@velmora/core/conversation/send-box/chat-send';
import { useAiChat } from '@velmora/hooks/ai-agent/chat/ai-chat-context';
import { useAiTaskSettings } from '@velmora/hooks/ai-agent/chat/send-box/use-ai-task-settings';
import { useSendBoxSend } from '@velmora/hooks/ai-agent/chat/send-box/use-send-box-send';
import { useSkillPalette } from '@velmora/hooks/ai-agent/chat/send-box/use-skill-palette';
import {
  type TaskModeOptions,
  type TaskModeToggle,
  useTaskModeToggle,
} from '@velmora/hooks/ai-agent/chat/send-box/use-task-mode-toggle';
import type { RefObject } from 'react';
import type { MessageListHandle } from '../../../conversation/list/message-list';
import { useRefusalToast } from '../../../toast/use-refusal-toast';
import { type SendBoxSpeech, useSendBoxSpeech } from './use-send-box-speech';

export interface AiSendBoxOptions extends TaskModeOptions {
  entry: LookOutcome | null;
  /** Whether the send box is on the screen. */
  drawn: boolean;
  coding: boolean;
  messageList: RefObject<MessageListHandle | null>;
}

export interface SendBoxParts {
  taskMode: TaskModeToggle;
  skills: readonly PaletteSkill[];
  speech: SendBoxSpeech;
  send(message: ChatSend): Promise<SendOutcome>;
  chooseModel(model: string): void;
  chooseThinkingLevel(level: string): void;
}

/**
 * The state of the send box other than its text. The chat area calls this and not the box, because the box is mounted
 * anew for each conversation.
 */
export function useAiSendBox({
  entry,
  drawn,
  coding,
  messageList,
  ...agents
}: AiSendBoxOptions): SendBoxParts {
  const showRefusal = useRefusalToast();
  const skillsAgent = useAiChat((state) =>
    skillPaletteAgentOf(state.activeConversation, state.selectedAgent),
  );
  // Only the id is selected, so a change to another field of the conversation causes no redraw
  // through this line.
  const conversationId = useAiChat((state) => state.activeConversation?.id ?? null);
  // `agents` is what remains after the options named above, which are the `TaskModeOptions`. A new
  // option that is not taken out by name ends up in here as well.
  const taskMode = useTaskModeToggle(agents);
  const taskSettings = useAiTaskSettings(entry);

  // Some of these values are hooks called in place, so they have to run on each render and in this
  // order. For a box that is not drawn, the skills hook is therefore given null instead of being
  // skipped.
  return {
    taskMode,
    skills: useSkillPalette(drawn ? skillsAgent : null),
    speech: useSendBoxSpeech(conversationId),
    send: useSendBoxSend({
      taskMode,
      coding,
      // The list is looked up at the time of the call, so one that is mounted later is found.
      // Without a list nothing happens.
      scrollToBottom: () => messageList.current?.forceScrollToBottom(),
    }),
    // The promise is not returned, so the caller cannot wait for the choice to be saved.
    chooseModel: (model) => void taskSettings.chooseModel(model).then(showRefusal),
    chooseThinkingLevel: (level) => void taskSettings.chooseThinkingLevel(level).then(showRefusal),
  };
}
