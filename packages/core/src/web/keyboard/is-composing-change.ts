import { isRecord } from '../../value/is-record';

/** Whether a text box changed in the middle of an input method's composition. */
export function isComposingChange({ nativeEvent }: { nativeEvent: unknown }): boolean {
  return isRecord(nativeEvent) && nativeEvent.isComposing === true;
}
