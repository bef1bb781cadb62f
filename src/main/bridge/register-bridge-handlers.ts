import type { BuiltInBrowserBridgeParts } from '../built-in-browser/built-in-browser-start';
import type { ShellBridge } from '../desktop-shell/desktop-shell';
import type { SignInReceiver } from '../sign-in/sign-in-receiver';
import type { TokenVault } from '../sign-in/token-vault';
import type { DesktopUpdate } from '../updates/desktop-updates';
import type { WorkFolderBridgeParts } from '../work-folder/work-folder-bridge-parts';
import { siteFileOf, textOf } from './argument-checks';
import { createAnswer, type WindowOfSender } from './bridge-answer';
import type { FileSaving } from './file-saving';
import { registerBuiltInBrowserHandlers } from './register-built-in-browser-handlers';
import { registerWindowHandlers, type WindowBridgeParts } from './register-window-handlers';
import { registerWorkFolderHandlers } from './register-work-folder-handlers';

export interface BridgeParts extends WindowBridgeParts, WorkFolderBridgeParts, BuiltInBrowserBridgeParts {
  readonly receiver: SignInReceiver;
  readonly vault: TokenVault;
  /** Deletes the browser's cookies and cached responses. Never fails. */
  forgetTheWeb(): Promise<void>;
  /** A function, because the Desktop Update only starts after the first window has opened. */
  updates(): DesktopUpdate;
  readonly files: FileSaving;
}

/** Registers the handlers for every request of the program's pages. Called once, before the first window opens. */
export function registerBridgeHandlers(bridge: ShellBridge, parts: BridgeParts): void {
  const { receiver, vault, updates, files, windows } = parts;
  const answer = createAnswer(bridge);
  const windowOfSender: WindowOfSender = (sender) => {
    const window = windows.windowOf(sender);
    if (!window) throw new Error("The bridge answers a Program Window's page here.");
    return window;
  };

  answer('openReturnAddress', () => receiver.openReturnAddress());
  answer('openSignIn', (value, sender) => {
    const address = textOf(value);
    // A page that reloads no longer waits for its sign-in. Without this, the browser would still tell the person that
    // the sign-in was successful.
    const stop = sender.onNewDocument(() => void receiver.cancel());
    return receiver.open(address).finally(stop);
  });
  answer('cancelSignIn', () => receiver.cancel());

  answer('readTokens', () => vault.read());
  answer('writeTokens', (text) => vault.write(textOf(text)));
  answer('clearTokens', async () => {
    await vault.clear();
    // The page clears its own storage, but has no access to the browser's cookies and cached responses.
    await parts.forgetTheWeb();
  });

  answer('readyUpdate', () => updates().readyUpdate());
  answer('restartNow', () => updates().restartNow());

  registerWindowHandlers(answer, windowOfSender, parts);
  registerWorkFolderHandlers(answer, windowOfSender, parts);
  registerBuiltInBrowserHandlers(answer, windowOfSender, parts);

  answer('saveFile', (value, sender) => {
    const { address, name } = siteFileOf(value);
    files.saveFrom(sender, address, name);
  });
}
