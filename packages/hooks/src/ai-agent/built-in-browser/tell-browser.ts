import { logError } from '@velmora/core/http/log-error';

/** Runs a call to the Built-in Browser without waiting for it. A failure is written to the console. */
export function tellBrowser(call: Promise<void>): void {
  call.catch((error: unknown) => logError('Error calling the Built-in Browser:', error));
}
