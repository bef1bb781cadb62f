import type { FileDownload } from '../../platform/platform-interfaces';
import { systemTimers, type Timers } from '../../time/timers';

/** Some browsers begin a download after the click, and drop it when its address is gone by then. */
export const DOWNLOAD_URL_KEPT_MS = 1000;

export type SaveLink = (address: string, name: string, target?: string) => void;

export function createBrowserFileDownload(
  saveLink: SaveLink = clickHiddenLink,
  urls: Pick<typeof URL, 'createObjectURL' | 'revokeObjectURL'> = URL,
  timers: Pick<Timers, 'after'> = systemTimers,
): FileDownload {
  return {
    save(file) {
      const content = 'text' in file ? file.text : file.bytes;
      const address = urls.createObjectURL(new Blob([content], { type: file.type }));
      saveLink(address, file.name);
      timers.after(DOWNLOAD_URL_KEPT_MS, () => urls.revokeObjectURL(address));
    },
    saveAddress({ address, name }) {
      // A file of another origin opens instead of being saved: it must not take the workspace's place.
      saveLink(address, name, '_blank');
    },
  };
}

function clickHiddenLink(address: string, name: string, target?: string): void {
  const link = document.createElement('a');
  link.href = address;
  link.download = name;
  if (target) {
    link.target = target;
    link.rel = 'noopener';
  }
  link.click();
}
