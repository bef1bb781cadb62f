/** The platform that the program names to the site. */
export type ClientPlatform = 'windows' | 'macos' | 'linux';

/** Reads it from the operating system's name in the runtime. */
export function clientPlatformOf(platform: string): ClientPlatform {
  if (platform === 'win32') return 'windows';
  if (platform === 'darwin') return 'macos';
  return 'linux';
}
