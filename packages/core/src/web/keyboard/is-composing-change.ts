import { isRecord } from '../../value/is-record';

/** Whether a text box has changed while an input method is composing a word. */
export function isComposingChange({ nativeEvent }: { nativeEvent: unknown }): boolean {
  return isRecord(nativeEvent) && nativeEvent.isComposing === true;
}
