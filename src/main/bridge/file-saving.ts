import { isWebAddress } from '@velmora/core/text/is-web-address';
import { replaceHiddenCharacters } from '@velmora/core/text/visible-text';
import { cutFileName } from '../desktop-shell/free-path-in';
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
 * Anybody in the workspace may have named the file. So this replaces characters that lead to another folder or that a
 * system refuses, and invisible ones, with which a program can look like a document. The name is also shortened,
 * because disks limit its length.
 */
const fileNameOf = (name: string) =>
  cutFileName(replaceHiddenCharacters(name, () => '_').replaceAll(/[\\/:*?"<>|\p{Cc}]|^\.+$/gu, '_'));
