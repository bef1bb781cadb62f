/** Returns the path at which Windows can open a Linux path of a distribution. */
export const toShare = (distribution: string, linuxPath: string) =>
  `\\\\wsl.localhost\\${distribution}${linuxPath.replaceAll('/', '\\')}`;

/** Splits a Windows path that lies in a distribution's share. Returns null for any other path. */
export function fromShare(path: string): { distribution: string; path: string } | null {
  const [, distribution, rest] = /^\\\\wsl(?:\.localhost|\$)\\([^\\]+)(.*)$/is.exec(path) ?? [];
  return distribution === undefined ? null : { distribution, path: rest?.replaceAll('\\', '/') || '/' };
}
