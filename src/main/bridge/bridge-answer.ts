import { BRIDGE_CHANNELS, type BridgeRequestKey } from '../../shared/bridge-channels';
import { isOwnAddress } from '../app-origin';
import type { ShellBridge, ShellPage, ShellWindow } from '../desktop-shell/desktop-shell';

/** Answers one channel's requests. `work` gets the page's one argument, unchecked, and the page that asks. */
export type Answer = (
  channel: BridgeRequestKey,
  work: (value: unknown, sender: ShellPage) => unknown,
) => void;

/** Finds the Program Window that a page belongs to, or fails the page's request. */
export type WindowOfSender = (sender: ShellPage) => ShellWindow;

/** Only responds to the program's own pages, because any other page could otherwise use the person's sign-in. */
export function createAnswer(bridge: ShellBridge): Answer {
  return (channel, work) =>
    bridge.answer(BRIDGE_CHANNELS[channel], (value, { page, frameAddress }) => {
      if (!isOwnAddress(frameAddress)) throw new Error("Only the program's own pages use the bridge.");
      return work(value, page);
    });
}
