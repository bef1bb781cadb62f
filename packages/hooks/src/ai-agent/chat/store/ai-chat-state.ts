/*
 * Joins the slices of the AI chat into one state type, and gives the types for its store and for
 * the creators of its slices. A slice declares only its own fields, but its creator can read and
 * change the whole state.
 */
import type { StateCreator, StoreApi } from 'zustand/vanilla';
import type { LightboxSlice } from '../../../chat/lightbox-slice';
import type { OverlaySlice } from '../../../chat/overlay-slice';
import type { AiToolApprovalSlice } from '../approval/tool-approval-slice';
import type { AiAskAgainSlice } from '../sends/ask-again-slice';
import type { AiSendSlice } from '../sends/send-slice';
import type { AiTaskSlice } from '../sends/task-slice';
import type { AiTaskStartSlice } from '../sends/task-start-slice';
import type { AiStreamSlice } from '../streams/stream-slice';
import type { AiConnectivitySlice } from './connectivity-slice';
import type { AiConversationMarksSlice } from './conversation-marks-slice';
import type { AiConversationSlice } from './conversation-slice';
import type {
  AiContinueSlice,
  AiEditDraftSlice,
  AiMessageToShowSlice,
  AiQuickStartSlice,
  AiStarterPromptSlice,
} from './hand-over-slices';
import type { AiPickSlice } from './pick-slice';
import type { AiEnvironmentSlice } from './environment-slice';

/**
 * All slices share one flat object. Two slices that declare the same name with different types do
 * not compile here.
 */
export interface AiChatState
  extends
    AiConversationSlice,
    AiConnectivitySlice,
    AiConversationMarksSlice,
    OverlaySlice,
    LightboxSlice,
    AiPickSlice,
    AiStreamSlice,
    AiSendSlice,
    AiAskAgainSlice,
    AiTaskStartSlice,
    AiTaskSlice,
    AiToolApprovalSlice,
    AiEditDraftSlice,
    AiQuickStartSlice,
    AiStarterPromptSlice,
    AiMessageToShowSlice,
    AiContinueSlice,
    AiEnvironmentSlice {}

export type AiChatStore = StoreApi<AiChatState>;

/**
 * `set` and `get` work on the whole `AiChatState`, while the creator returns only its `Slice`. The
 * empty lists mean that no store middleware is involved.
 */
export type AiSliceCreator<Slice> = StateCreator<AiChatState, [], [], Slice>;
