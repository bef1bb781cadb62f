import type { WorkStop } from '../work-stop';
import { OFFLINE_SEND_NOTICE } from './chat-send';

export interface SendButtonState {
  sending: boolean;
  online: boolean;
  isAiConversation: boolean;
  /** Whether a reply is streaming into the open conversation. */
  stoppable: boolean;
  workStop?: WorkStop | null;
  hasContent: boolean;
  /** True for a moment after a message was sent. */
  justSent: boolean;
}

export interface SendButton {
  tip: string;
  /** The button stops the streaming reply. */
  stops: boolean;
  workStop: WorkStop | null;
}

/** The button at the right of the send box: it stops work in the background, stops a reply, or sends. */
export function sendButtonOf(state: SendButtonState): SendButton {
  const stops = state.isAiConversation && state.sending && state.stoppable;
  const sendTip = state.online ? '送出' : OFFLINE_SEND_NOTICE;
  return { tip: stops ? '中止回覆' : sendTip, stops, workStop: shownWorkStop(state) };
}

export function shownWorkStop({
  workStop,
  hasContent,
  justSent,
}: Pick<SendButtonState, 'workStop' | 'hasContent' | 'justSent'>): WorkStop | null {
  return hasContent || justSent ? null : (workStop ?? null);
}
