import type { HttpClient } from '@velmora/core/http/http-client';
import type { PlatformInterfaces } from '@velmora/core/platform/platform-interfaces';
import type { SocketHolder } from '@velmora/core/web/collab/collab-socket';
import type { OwnerCopy } from '@velmora/core/web/owner-copy';
import { createOwnerCopyStore } from '@velmora/core/web/owner-copy-store';
import type { StartUpData } from '@velmora/core/web/start-up-data';
import type { VelmoraDesktop } from '../../shared/velmora-desktop';
import { browserProfileCompanion } from '../built-in-browser/browser-profile';
import { desktopBuiltInBrowser } from '../built-in-browser/desktop-built-in-browser';

/** Work that goes on beside the Workspace Shell. The answer stops it. */
export type Companion = (shell: {
  socket: SocketHolder;
  http: HttpClient;
  startUp: StartUpData;
}) => () => void;

/** What the page does for the computer that it runs on. */
export interface ComputerParts extends Pick<
  PlatformInterfaces,
  'thisComputer' | 'builtInBrowser' | 'folderPicking' | 'localFolderActions'
> {
  /** Keeps the id that the site gave this computer. */
  thisComputerCopy: OwnerCopy<string>;
  goneEnvironments: { pause(): void };
  companions(): readonly Companion[];
}

/** The site hands this computer no work yet, and no screen reaches its folders. */
export function createComputerParts({ bridge }: { bridge: VelmoraDesktop }): ComputerParts {
  return {
    thisComputerCopy: createOwnerCopyStore('chat-config', 'this-computer'),
    goneEnvironments: { pause() {} },
    builtInBrowser: desktopBuiltInBrowser(bridge.builtInBrowser),
    companions: () => [browserProfileCompanion(bridge.builtInBrowser)],
  };
}
