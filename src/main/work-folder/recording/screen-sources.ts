import type { CaptureSource, ShellScreens, Size } from '../../desktop-shell/desktop-shell';

/** Lists what can be recorded. The system is asked each time. */
export interface ScreenSources {
  sources(types?: readonly ('screen' | 'window')[]): Promise<CaptureSource[]>;
  /** Returns the displays in the system's order, which determines the screens' numbers. */
  displays(): ({ id: number } & Size)[];
  /** Returns the capture ids of the recorder windows and the Recording Bar, which are never offered. */
  ownOverlayIds(): string[];
  /** Returns whether the system allows the program to record the screen. */
  askAllowed(): Promise<boolean>;
}

export interface ScreenSourcesParts {
  readonly screens: Pick<ShellScreens, 'captureSources' | 'displays' | 'permission'>;
  ownOverlayIds(): string[];
}

const STATUSES_WITHOUT_PERMISSION = ['denied', 'restricted', 'not-determined'];

export function createScreenSources({ screens, ownOverlayIds }: ScreenSourcesParts): ScreenSources {
  let firstListing: Promise<unknown> | undefined;
  const isAllowed = () => !STATUSES_WITHOUT_PERMISSION.includes(screens.permission());

  return {
    sources: (types = ['screen', 'window']) => screens.captureSources(types),
    displays: () => screens.displays().map(({ id, size: { width, height } }) => ({ id, width, height })),
    ownOverlayIds,
    async askAllowed() {
      if (isAllowed()) return true;
      // macOS returns "denied" until it has asked the person, and only asks when the program lists the screens.
      await (firstListing ??= screens.captureSources(['screen']).catch(() => []));
      return isAllowed();
    },
  };
}
