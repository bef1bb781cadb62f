import { createStore } from 'zustand/vanilla';
import { createLightboxSlice } from '../../../chat/lightbox-slice';
import { createOverlaySlice } from '../../../chat/overlay-slice';
import type { AiChatParts } from '../ai-chat-parts';
import { createAiToolApprovalSlice } from '../approval/tool-approval-slice';
import { createAiAskAgainSlice } from '../sends/ask-again-slice';
import { createAiSendSlice } from '../sends/send-slice';
import { createAiTaskSlice } from '../sends/task-slice';
import { createAiTaskStartSlice } from '../sends/task-start-slice';
import { createAiStreamSlice } from '../streams/stream-slice';
import type { AiChatState, AiChatStore } from './ai-chat-state';
import { createAiConnectivitySlice } from './connectivity-slice';
import { createAiConversationMarksSlice } from './conversation-marks-slice';
import { conversationOnScreen, createAiConversationSlice } from './conversation-slice';
import {
  createAiContinueSlice,
  createAiEditDraftSlice,
  createAiMessageToShowSlice,
  createAiQuickStartSlice,
  createAiStarterPromptSlice,
} from './hand-over-slices';
import { createAiPickSlice } from './pick-slice';
import { createAiEnvironmentSlice } from './environment-slice';

/**
 * The state of one AI chat. It stays when the person leaves the app, so that replies go on streaming. It does nothing
 * until a visit calls `start`.
 */
export function createAiChatStore(parts: AiChatParts): AiChatStore {
  const store = createStore<AiChatState>()((...api) => ({
    ...createAiConversationSlice()(...api),
    ...createAiConnectivitySlice(parts)(...api),
    ...createAiConversationMarksSlice(parts)(...api),
    ...createOverlaySlice(parts)(...api),
    ...createLightboxSlice()(...api),
    ...createAiPickSlice(parts)(...api),
    ...createAiStreamSlice(parts)(...api),
    ...createAiSendSlice(parts)(...api),
    ...createAiAskAgainSlice(parts)(...api),
    ...createAiTaskStartSlice(parts)(...api),
    ...createAiTaskSlice(parts)(...api),
    ...createAiToolApprovalSlice(parts)(...api),
    ...createAiEditDraftSlice()(...api),
    ...createAiQuickStartSlice()(...api),
    ...createAiStarterPromptSlice()(...api),
    ...createAiMessageToShowSlice()(...api),
    ...createAiContinueSlice()(...api),
    ...createAiEnvironmentSlice()(...api),
  }));
  store.subscribe(reactToChatChange);
  return store;
}

function reactToChatChange(state: AiChatState, before: AiChatState): void {
  // All drafts have the same id, but each has its own send box, and its own Agent.
  if (conversationOnScreen(state) === conversationOnScreen(before) && state.draftBox === before.draftBox)
    return state.keepDraftAgent();
  const openId = state.activeConversation?.id ?? null;

  // This comes first. The others change the store too, and the old Agent would then be stored for the new draft.
  state.followOpenConversation();
  state.followStreamsOnScreen();
  if (openId !== null) state.keepMessageToShowFor(openId);
}
