/**
 * Whether a key belongs to an input method's composition and so is not meant for the page. Safari closes the
 * composition before it hands over the key that ended it; the key code 229 is then the only sign left.
 */
export function isImeKey(event: Pick<KeyboardEvent, 'isComposing' | 'keyCode'>): boolean {
  return event.isComposing || event.keyCode === 229;
}
