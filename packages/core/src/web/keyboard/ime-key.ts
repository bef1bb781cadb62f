/**
 * Whether a key belongs to an input method, and is therefore not meant for the page. Safari ends the composition before
 * the event of the last key, which can then only be recognised by the key code 229.
 */
export function isImeKey(event: Pick<KeyboardEvent, 'isComposing' | 'keyCode'>): boolean {
  return event.isComposing || event.keyCode === 229;
}
