import type { ClientWork } from '../services/services';
import { useScheduledOnce, type Schedule } from './use-scheduled-once';

export interface ChatBackgroundStart {
  start: ClientWork['startChatBackground'];
  schedule?: Schedule;
}

/** Starts the page's chat in the background, because no first screen needs it. */
export function useChatBackgroundStart({ start, schedule }: ChatBackgroundStart): void {
  useScheduledOnce(start, schedule);
}
