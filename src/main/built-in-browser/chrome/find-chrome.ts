import { posix, win32 } from 'node:path';

/**
 * Returns the path of the program file of Google Chrome, or null if it is not installed. Looks again at each call.
 */
export type FindChrome = () => string | null;

export interface ChromeFinderParts {
  readonly platform: string;
  readonly env: Readonly<Record<string, string | undefined>>;
  exists(path: string): boolean;
}

export function createChromeFinder({ platform, env, exists }: ChromeFinderParts): FindChrome {
  return () => placesOfChrome(platform, env).find((path) => exists(path)) ?? null;
}

function placesOfChrome(platform: string, env: ChromeFinderParts['env']): string[] {
  if (platform === 'win32') {
    return [env.PROGRAMFILES, env['PROGRAMFILES(X86)'], env.LOCALAPPDATA].flatMap((folder) =>
      folder ? win32.join(folder, 'Google/Chrome/Application/chrome.exe') : [],
    );
  }
  if (platform === 'darwin') {
    return ['/', env.HOME].flatMap((folder) =>
      folder ? posix.join(folder, 'Applications/Google Chrome.app/Contents/MacOS/Google Chrome') : [],
    );
  }
  // A relative entry of PATH would run a file from whatever folder the program was started in.
  const folders = (env.PATH ?? '').split(':').filter((folder) => posix.isAbsolute(folder));
  return [...folders, '/opt/google/chrome'].flatMap((folder) =>
    ['google-chrome-stable', 'google-chrome'].map((name) => posix.join(folder, name)),
  );
}
