/** The platform that the program reports to the site. */
export type ClientPlatform = 'windows' | 'macos' | 'linux';

/** Derives it from Node's name of the operating system. */
export function clientPlatformOf(platform: string): ClientPlatform {
  if (platform === 'win32') return 'windows';
  if (platform === 'darwin') return 'macos';
  return 'linux';
}
