/** Writes into an input as a person does, but within one turn of the page, however busy the machine is. */
export function writeAtOnce(input: HTMLInputElement, text: string): void {
  // React replaces `value` on each element to notice its own writes. The original setter makes this one count as typed.
  Object.getOwnPropertyDescriptor(HTMLInputElement.prototype, 'value')!.set!.call(input, text);
  input.dispatchEvent(new Event('input', { bubbles: true }));
}
