import { isWebAddress } from '@velmora/core/is-web-address';
import type { ShellPage } from '../desktop-shell/desktop-shell';

export interface FileSaving {
  /** Downloads a file of the site with the person's cookies; the person chooses where it goes. */
  saveFrom(sender: ShellPage, address: string, name: string): void;
}

export function createFileSaving(): FileSaving {
  return {
    saveFrom(sender, address, name) {
      if (!isWebAddress(address)) throw new TypeError('Only files of the web are saved.');
      sender.download(address, fileNameOf(name));
    },
  };
}

/**
 * Anybody in the workspace may have named the file: its name is no path, no system refuses it, and it is read in the
 * order in which it is written, so that no program passes for a document.
 */
const fileNameOf = (name: string) => name.replaceAll(/[\\/:*?"<>|\p{Cc}\p{Bidi_Control}]|^\.+$/gu, '_');
