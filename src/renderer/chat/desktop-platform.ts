import type {
  AskToConfirm,
  FileUpload,
  PlatformInterfaces,
} from '@velmora/core/platform/platform-interfaces';
import { createBrowserClipboard } from '@velmora/core/web/platform/browser-clipboard';
import { createBrowserCurrentTimeZone } from '@velmora/core/web/platform/browser-current-time-zone';
import { createBrowserFileDownload } from '@velmora/core/web/platform/browser-file-download';
import { createBrowserLocalMemory } from '@velmora/core/web/platform/browser-local-memory';
import { PASS_THROUGH_KEPT_PICTURES } from '@velmora/core/web/platform/pass-through-kept-pictures';
import type { VelmoraDesktop } from '../../shared/velmora-desktop';
import { createLateMediaWork } from './late-media-work';
import { systemAlertBox, systemAskToConfirm } from './system-boxes';

export interface DesktopPlatformParts extends Pick<
  PlatformInterfaces,
  'folderPicking' | 'thisComputer' | 'localFolderActions' | 'builtInBrowser'
> {
  /** The site's address for the program's requests. */
  siteAddress: string;
  /** The address at which people open the site, if the site has told one. */
  publicSiteAddress: string | null;
  files: VelmoraDesktop['files'];
  fileUpload: FileUpload;
  window: Pick<VelmoraDesktop['window'], 'regainKeyboard'>;
}

export interface DesktopPlatform extends PlatformInterfaces {
  askToConfirm: AskToConfirm;
}

/** Returns the functions of the program that its screens use. The shell adds how links open. */
export function createDesktopPlatform(parts: DesktopPlatformParts): DesktopPlatform {
  const { siteAddress, publicSiteAddress, files, fileUpload } = parts;
  const { folderPicking, thisComputer, localFolderActions, builtInBrowser } = parts;
  const download = createBrowserFileDownload();

  return {
    sitePages: {
      address: (path) => (publicSiteAddress ?? siteAddress) + path,
      origin: () => new URL(siteAddress).origin,
    },
    askToConfirm: systemAskToConfirm(parts.window),
    alertBox: systemAlertBox(parts.window),
    localMemory: createBrowserLocalMemory(),
    clipboard: createBrowserClipboard(),
    currentTimeZone: createBrowserCurrentTimeZone(),
    ...createLateMediaWork(),
    // Pictures need no other address, because their copies are stored under their own one.
    keptPictures: PASS_THROUGH_KEPT_PICTURES,
    fileDownload: {
      save: download.save,
      saveAddress({ address, name }) {
        // Not awaited, because the person may take a while to choose a place.
        files.saveFrom(new URL(address, siteAddress).href, name).catch((error: unknown) => {
          console.warn('[files] the file was not saved:', error);
        });
      },
    },
    fileUpload,
    folderPicking,
    thisComputer,
    localFolderActions,
    builtInBrowser,
  };
}
