import type { ClientPlatform } from '../../shared/client-platform';

/** The program's name and build in its requests. The site refuses builds that are too old. */
export interface ClientName {
  platform: ClientPlatform;
  build: number;
}

export const clientHeaders = ({ platform, build }: ClientName) => ({
  'X-Client-Platform': platform,
  'X-Client-Build': String(build),
});

/** The page where people can download the program, for a refusal without an address. */
export const downloadPageOf = (siteAddress: string) => `${siteAddress}/download`;
