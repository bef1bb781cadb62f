/** Writes into an input as a person does, but within one turn of the page, however busy the machine is. */
export function writeAtOnce(input: HTMLInputElement, text: string): void {
  // React tells its own writes from others by the property that it laid over this one.
  Object.getOwnPropertyDescriptor(HTMLInputElement.prototype, 'value')!.set!.call(input, text);
  input.dispatchEvent(new Event('input', { bubbles: true }));
}
