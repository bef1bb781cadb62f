import type { MadeFile, PlatformInterfaces } from '@velmora/core/platform/platform-interfaces';
import { createBrowserCurrentTimeZone } from '@velmora/core/web/platform/browser-current-time-zone';
import { createBrowserFileUpload } from '@velmora/core/web/platform/browser-file-upload';
import { createBrowserLocalMemory } from '@velmora/core/web/platform/browser-local-memory';
import { createBrowserPictureWork } from '@velmora/core/web/platform/browser-picture-work';
import { PASS_THROUGH_KEPT_PICTURES } from '@velmora/core/web/platform/pass-through-kept-pictures';

export interface AskedBox {
  question: string;
  answer(yes: boolean): void;
}

/** The program's platform, but calls that have an effect outside the page are only recorded for the test. */
export function createTestPlatform(siteAddress: string) {
  const recorded = {
    /** The yes/no dialogs so far. Each waits for the test's answer. */
    asked: [] as AskedBox[],
    /** The texts of the alerts so far. */
    alerted: [] as string[],
    copied: [] as string[],
    saved: [] as (MadeFile | { address: string; name: string })[],
  };
  const platform: PlatformInterfaces = {
    sitePages: { address: (path) => siteAddress + path, origin: () => siteAddress },
    askToConfirm: { ask: (question) => new Promise((answer) => recorded.asked.push({ question, answer })) },
    alertBox: { tell: (words) => void recorded.alerted.push(words) },
    localMemory: createBrowserLocalMemory(),
    clipboard: { writeText: async (text) => recorded.copied.push(text) > 0 },
    fileDownload: {
      save: (file) => void recorded.saved.push(file),
      saveAddress: (file) => void recorded.saved.push(file),
    },
    fileUpload: createBrowserFileUpload(),
    pictureWork: createBrowserPictureWork(),
    currentTimeZone: createBrowserCurrentTimeZone(),
    keptPictures: PASS_THROUGH_KEPT_PICTURES,
  };
  return { platform, recorded };
}
