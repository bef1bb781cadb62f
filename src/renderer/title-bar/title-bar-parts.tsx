import type { ReactNode } from 'react';
import type { ClientPlatform } from '../../shared/client-platform';
import type { VelmoraDesktop } from '../../shared/velmora-desktop';
import { SystemButtonsRoom } from './system-buttons-room';
import { WindowButtons } from './window-buttons';
import { WordMenus, type WordMenusProps } from './word-menus';

/** The parts of the bar that differ between systems. */
export interface TitleBarParts {
  leading?: ReactNode;
  menus?: ReactNode;
  windowButtons?: ReactNode;
}

export interface TitleBarWork extends Pick<WordMenusProps, 'menus' | 'pageActions' | 'onNewWindow'> {
  controls: VelmoraDesktop['windowControls'];
}

/** macOS has its own window buttons, and its Menu Bar contains the menus. */
export function titleBarPartsFor(
  platform: ClientPlatform,
  { controls, ...menuWork }: TitleBarWork,
): TitleBarParts {
  if (platform === 'macos') return { leading: <SystemButtonsRoom /> };
  return {
    menus: <WordMenus {...menuWork} platform={platform} />,
    windowButtons: <WindowButtons controls={controls} />,
  };
}
