import { createStore, type StoreApi } from 'zustand/vanilla';
import { isThemeMode, type ThemeMode } from '../../look/theme-mode';
import { rememberText } from '../../platform/remember-text';

/** All apps and windows use the same key. */
export const THEME_STORAGE_KEY = 'theme-mode';

/** The keys of older versions, in which each app had its own theme. They are still read. */
const LEGACY_KEYS = ['document-theme-mode', 'calendar-theme-mode', 'chat-theme-mode', 'home-theme-mode'];

const DARK_QUERY = '(prefers-color-scheme: dark)';

export const THEME_LABEL = '目前風格';

export const THEME_CHOICES: readonly { value: ThemeMode; label: string }[] = [
  { value: 'system', label: '跟隨系統' },
  { value: 'light', label: '亮色模式' },
  { value: 'dark', label: '暗色模式' },
];

export function themeIsDark(mode: ThemeMode, systemIsDark: () => boolean): boolean {
  return mode === 'dark' || (mode === 'system' && systemIsDark());
}

export interface ThemeEnvironment {
  storage(): Pick<Storage, 'getItem' | 'setItem'>;
  matchMedia(query: string): Pick<MediaQueryList, 'matches' | 'addEventListener'>;
  /** Calls the listener when another page of the same origin changes the storage. */
  addStorageListener(listener: (event: Pick<StorageEvent, 'key' | 'newValue'>) => void): void;
  root(): Pick<HTMLElement, 'classList' | 'dataset'>;
}

export interface ThemeState {
  mode: ThemeMode;
  /** Whether the page is dark now. */
  isDark: boolean;
  setTheme(mode: ThemeMode): void;
  /** Must be called before the first render. */
  initTheme(): void;
}

/** The light or dark theme of the whole client. All dark styles depend on the class of the root element. */
export function createThemeStore(environment: ThemeEnvironment): StoreApi<ThemeState> {
  let follows = false;
  const memory = { write: (key: string, text: string) => environment.storage().setItem(key, text) };

  return createStore<ThemeState>()((set, get) => {
    const apply = (mode: ThemeMode) => {
      const isDark = themeIsDark(mode, () => environment.matchMedia(DARK_QUERY).matches);
      const root = environment.root();
      root.classList.toggle('dark', isDark);
      root.dataset.colorScheme = isDark ? 'dark' : 'light';
      set({ mode, isDark });
    };

    const follow = () => {
      environment.matchMedia(DARK_QUERY).addEventListener('change', () => {
        if (get().mode === 'system') apply('system');
      });
      environment.addStorageListener(({ key, newValue }) => {
        if (key === THEME_STORAGE_KEY && isThemeMode(newValue)) apply(newValue);
      });
    };

    return {
      mode: 'system',
      isDark: false,
      setTheme(mode) {
        apply(mode);
        rememberText(memory, THEME_STORAGE_KEY, mode);
      },
      initTheme() {
        const saved = savedMode(environment.storage());
        if (saved) rememberText(memory, THEME_STORAGE_KEY, saved);
        apply(saved ?? get().mode);
        if (!follows) follow();
        follows = true;
      },
    };
  });
}

function savedMode(storage: Pick<Storage, 'getItem'>): ThemeMode | undefined {
  return [THEME_STORAGE_KEY, ...LEGACY_KEYS].map((key) => storage.getItem(key)).find(isThemeMode);
}
