import { onTestFinished } from 'vitest';

/** Takes the test's page off the network or back on: `navigator.onLine`, its events, and every `openDevice`. */
export function setOnline(online: boolean): void {
  Object.defineProperty(navigator, 'onLine', { value: online, configurable: true });
  onTestFinished(() => void Reflect.deleteProperty(navigator, 'onLine'));
  window.dispatchEvent(new Event(online ? 'online' : 'offline'));
}
