import type { ClientWork } from '../services/services';
import { useScheduledOnce, type Schedule } from './use-scheduled-once';

export interface ChatBackgroundStart {
  start: ClientWork['startChatBackground'];
  schedule?: Schedule;
}

/** Starts the page's chat, which no first screen waits for. */
export function useChatBackgroundStart({ start, schedule }: ChatBackgroundStart): void {
  useScheduledOnce(start, schedule);
}
