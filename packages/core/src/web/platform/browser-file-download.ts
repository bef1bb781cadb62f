import type { FileDownload } from '../../platform/platform-interfaces';
import { systemTimers, type Timers } from '../../time/timers';

/** Some browsers begin a download after the click. They would cancel it if its address had been released by then. */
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
      // The browser opens a file from another origin instead of saving it, so it must not replace this page.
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
