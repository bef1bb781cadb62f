import type { ThemeState } from '@velmora/core/web/theme/theme-store';
import type { StoreApi } from 'zustand/vanilla';
import type { VelmoraDesktop } from '../../shared/velmora-desktop';

/** Makes native menus and other parts that the system draws, and the Find Bar, as light or dark as the page. */
export function followThePageTheme(
  themes: Pick<StoreApi<Pick<ThemeState, 'mode'>>, 'getState' | 'subscribe'>,
  systemTheme: VelmoraDesktop['systemTheme'],
): void {
  let followed = themes.getState().mode;
  void systemTheme.follow(followed);
  themes.subscribe(({ mode }) => {
    if (mode === followed) return;
    followed = mode;
    void systemTheme.follow(mode);
  });
}
