/*
 * Asks for a socket and keeps the answer, where a failure counts as null, then tells the owner
 * through a callback.
 */
import { logError } from '@velmora/core/http/log-error';

export interface GateSocketParts<Socket> {
  socketReady(): Promise<Socket | null> | Socket | null;
  isStopped(): boolean;
  onAnswered(): void;
}

/** Gets the socket of the window. If that fails, the page is opened without one. */
export function createGateSocket<Socket>({ socketReady, isStopped, onAnswered }: GateSocketParts<Socket>) {
  let socket: Socket | null = null;
  let isSettled = false;

  async function ask(): Promise<void> {
    isSettled = false;
    // The async wrapper also turns a synchronous throw of socketReady into a rejection, so one
    // catch handles both.
    const opened = await (async () => socketReady())().catch((error: unknown) => {
      if (!isStopped()) logError('[document] the workspace socket did not open:', error);
      return null;
    });
    if (isStopped()) return;
    socket = opened;
    // Set before the callback, whose receiver may read it.
    isSettled = true;
    onAnswered();
  }

  return { current: () => socket, settled: () => isSettled, ask: () => void ask() };
}
