import type { HttpClient } from '@velmora/core/http/http-client';
import { reportComputer } from '@velmora/core/work-folder/computer-requests';
import type { ClientPlatform } from '../../shared/client-platform';
import type { VelmoraDesktop } from '../../shared/velmora-desktop';

/**
 * Always asks the site and never uses a stored id, because data is deleted depending on this id. So without a
 * connection, nothing is deleted.
 */
export interface ReportedThisComputer {
  id(): Promise<string>;
}

export function desktopThisComputer(parts: {
  http: HttpClient;
  computer: VelmoraDesktop['computer'];
  platform: ClientPlatform;
}): ReportedThisComputer {
  const { http, computer, platform } = parts;
  return { id: async () => (await reportComputer(http, await computer.describe(), platform)).id };
}
