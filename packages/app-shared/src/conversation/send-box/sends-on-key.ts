/*
 * Decides whether a key press in the send box sends the message.
 */
import type { SendMethod } from '@velmora/core/conversation/chat-display-settings';
import { isImeKey } from '@velmora/core/web/keyboard/ime-key';

export function sendsOnKey(
  event: Pick<KeyboardEvent, 'key' | 'keyCode' | 'isComposing' | 'shiftKey' | 'altKey'>,
  method: SendMethod,
  isPaletteOpen: () => boolean,
): boolean {
  if (event.key !== 'Enter' || isImeKey(event) || isPaletteOpen()) return false;
  // With `enter`, Shift+Enter does not send. With another method, Enter needs Alt.
  return method === 'enter' ? !event.shiftKey : event.altKey;
}
