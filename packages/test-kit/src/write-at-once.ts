/** Replaces the text of an input at once, and causes the same event as typing. */
export function writeAtOnce(input: HTMLInputElement, text: string): void {
  // React replaces `value` on each element to notice its own writes. The original setter makes this one count as typed.
  Object.getOwnPropertyDescriptor(HTMLInputElement.prototype, 'value')!.set!.call(input, text);
  input.dispatchEvent(new Event('input', { bubbles: true }));
}
