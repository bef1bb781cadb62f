/** For a call to the Built-in Browser that nobody waits for. A failure gets a console line. */
export function tellBrowser(call: Promise<void>): void {
  call.catch((error: unknown) => console.error('Error calling the Built-in Browser:', error));
}
