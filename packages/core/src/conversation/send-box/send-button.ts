import type { WorkStop } from '../work-stop';
import { OFFLINE_SEND_NOTICE } from './chat-send';

export interface SendButtonState {
  sending: boolean;
  online: boolean;
  isAiConversation: boolean;
  /** Whether a reply streams into the conversation on screen. */
  stoppable: boolean;
  workStop?: WorkStop | null;
  holdsSomething: boolean;
  /** A message has only just been sent. */
  held: boolean;
}

export interface SendButton {
  tip: string;
  /** The control stops the streaming reply. */
  stops: boolean;
  workStop: WorkStop | null;
}

/** What stands at the right of the send box: the stop of work, the stop of a reply, or 送出. */
export function sendButtonOf(state: SendButtonState): SendButton {
  const stops = state.isAiConversation && state.sending && state.stoppable;
  const sendTip = state.online ? '送出' : OFFLINE_SEND_NOTICE;
  return { tip: stops ? '中止回覆' : sendTip, stops, workStop: shownWorkStop(state) };
}

export function shownWorkStop({
  workStop,
  holdsSomething,
  held,
}: Pick<SendButtonState, 'workStop' | 'holdsSomething' | 'held'>): WorkStop | null {
  return holdsSomething || held ? null : (workStop ?? null);
}
