/** The path at which Windows reaches a Linux path of a distribution. */
export const toShare = (distribution: string, linuxPath: string) =>
  `\\\\wsl.localhost\\${distribution}${linuxPath.replaceAll('/', '\\')}`;

/** Reads a Windows path that lies in a distribution's share. Returns null for any other. */
export function fromShare(path: string): { distribution: string; path: string } | null {
  const [, distribution, rest] = /^\\\\wsl(?:\.localhost|\$)\\([^\\]+)(.*)$/is.exec(path) ?? [];
  return distribution === undefined ? null : { distribution, path: rest?.replaceAll('\\', '/') || '/' };
}
