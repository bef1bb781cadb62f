import type { ClientPlatform } from '../../shared/client-platform';

/** How the program names itself to the site, which turns away builds that are too old. */
export interface ClientName {
  platform: ClientPlatform;
  build: number;
}

export const clientHeaders = ({ platform, build }: ClientName) => ({
  'X-Client-Platform': platform,
  'X-Client-Build': String(build),
});

/** Where people get the program, for a refusal that names no address. */
export const downloadPageOf = (siteAddress: string) => `${siteAddress}/download`;
