import type { HttpClient } from '@velmora/core/http/http-client';
import { failedWords } from '@velmora/core/http/failure-lines';
import { logError } from '@velmora/core/http/log-error';
import { mayHaveBeenDone } from '@velmora/core/http/request-failures';
import { createLatestGate } from '@velmora/core/async/latest-gate';
import { generateId } from '@velmora/core/media-editor/generate-id';
import type { PicturePick } from '@velmora/core/media-editor/picture-pick';
import {
  firstListedTheme,
  type GlobalTheme,
  newPrivateTheme,
  siteWideThemeOf,
  type StyleTheme,
  styleThemeOf,
  UNNAMED_THEME,
} from '@velmora/core/media-editor/theme/style-theme';
import type { ThemeRow } from '@velmora/core/media-editor/theme/theme-endpoints';
import {
  themeReadStart,
  themesAfterAccessRead,
  themesInGroupOrder,
  themesAfterRead,
  type ThemeReadStart,
} from '@velmora/core/media-editor/theme/theme-list';
import {
  copySiteWideTheme,
  readThemeRows,
  saveThemeOrder,
} from '@velmora/core/media-editor/theme/theme-requests';
import { pageUnsavedWork } from '@velmora/core/web/leave/page-unsaved-work';
import { atPress } from '@velmora/core/web/press/at-press';
import { unsentEdits, type UnsavedWorkList } from '@velmora/core/workspace/unsaved-work';
import { createStore, type StoreApi } from 'zustand/vanilla';
import type { Notify } from '../frame/media-editor-notify';
import {
  type ConvertPicture,
  type PendingPictures,
  themePicturesKey,
} from '../image-workspace/pending-pictures';
import { createThemeSync, type ThemeSyncParts } from './theme-sync';

export const ORDER_NOT_SAVED = '主題的順序沒有存起來，請再拖一次';
const themeIsOwnNow = (name: string) =>
  `「${name.trim() || UNNAMED_THEME}」已經不能修改，剛寫的內容放進你自己的新主題`;
export const THEME_NOT_DELETED = '主題沒有刪除，請再試一次';

export interface ThemeState {
  /** In the order of the site, including the person's own changes of it. */
  themes: readonly StyleTheme[];
  /** The theme that is open in the 圖像主題 tab, or an empty text. */
  selectedThemeId: string;
  isLoading: boolean;
  /** Whether the first read has ended, successfully or not. */
  hasLoaded: boolean;
  /** Whether the newest read failed. Then an empty list does not mean that there are no themes. */
  hasFailed: boolean;
  siteWide: readonly GlobalTheme[];

  /** If the read fails, the list stays as it is. */
  load(): Promise<void>;
  /** Reads the list again while the person works on a theme, which stays selected. */
  loadAgain(): Promise<void>;
  /** Reads the permissions again after they were changed. */
  refreshAccess(): Promise<void>;
  select(id: string): void;
  add(): void;
  /** Refused while cards use the theme. */
  remove(id: string): Promise<void>;
  /** `ids` are the themes of one group, from top to bottom. */
  saveGroupOrder(ids: readonly string[]): Promise<void>;
  copySiteWide(id: string): Promise<void>;

  rename(id: string, name: string): void;
  /** The following functions change the selected theme. */
  changePrompt(prompt: string): void;
  changeModel(model: string): void;
  changeAspectRatio(ratio: string): void;
  changeQuality(quality: string): void;
  /** Sets which stored pictures the theme keeps, and in which order. */
  changeServerPictures(urls: readonly string[]): void;
  changeLocalPictures(files: readonly File[]): void;
  receivePictures(picks: readonly PicturePick[], convert: ConvertPicture): void;

  /** Saves what was just typed, before a sign-out. */
  saveNow(): Promise<void>;
  /**
   * Called when the stores of the page are deleted, and after the sign-in has ended. Changes that have not been sent
   * are lost.
   */
  stopSaving(): void;
}

export type ThemeStore = StoreApi<ThemeState>;

export interface ThemeStoreParts extends Pick<ThemeSyncParts, 'timers' | 'toDataUrl'> {
  http: HttpClient;
  notify: Notify;
  defaultModelId(): string;
  setCount(count: number): void;
  pending: PendingPictures;
  /** The number of cards in the 圖像工作台 that use the theme. */
  cardsUsingTheme?(id: string): number;
  /** Called after each read of the list, even if it failed. */
  onListRead?(): void;
  unsavedWork?: Pick<UnsavedWorkList, 'hold'>;
}

/** The themes that the person may use, including those that the site offers to everybody. */
export function createThemeStore({
  http,
  notify,
  defaultModelId,
  setCount,
  pending,
  cardsUsingTheme = () => 0,
  onListRead = () => {},
  unsavedWork = pageUnsavedWork,
  ...syncParts
}: ThemeStoreParts): ThemeStore {
  const listReads = createLatestGate();
  const accessReads = createLatestGate();
  /** The ids of deleted themes. A read that began before the delete may still contain them. */
  const removed = new Set<string>();
  /** What was changed or saved since the newest read began. Its response does not contain that. */
  let sinceRead = { changed: new Set<string>(), hasPicked: false };

  const store = createStore<ThemeState>()((set, get) => {
    const themeWithId = (id: string) => get().themes.find((theme) => theme.id === id);

    const write = (id: string, change: Partial<StyleTheme>) => {
      if (!themeWithId(id)) return;
      if ('isDirty' in change) sinceRead.changed.add(id);
      // A read may have returned the new theme before the response of its first save came.
      const isSameTheme = (theme: StyleTheme) =>
        theme.id !== id && change.serverId != null && theme.serverId === change.serverId;
      set({
        themes: get()
          .themes.filter((theme) => !isSameTheme(theme))
          .map((theme) => (theme.id === id ? { ...theme, ...change } : theme)),
      });
      pickFirstIfGone();
    };

    const sync = createThemeSync({
      http,
      read: themeWithId,
      write,
      onNotEditable: () => void get().loadAgain(),
      ...syncParts,
    });

    const change = (id: string, changes: Partial<StyleTheme>) => {
      const theme = themeWithId(id);
      if (!theme) return;
      if (id === get().selectedThemeId) sinceRead.hasPicked = true;
      if (!theme.access.may_edit) return write(id, changes);
      sync.changed(id, changes);
      write(id, { ...changes, isDirty: true });
    };
    const changePicked = (changes: Partial<StyleTheme>) => change(get().selectedThemeId, changes);

    const pick = (id: string) => {
      sinceRead.hasPicked = true;
      set({ selectedThemeId: id });
    };
    const pickFirst = () => set({ selectedThemeId: firstListedTheme(get().themes)?.id ?? '' });
    const pickFirstIfGone = () => {
      if (!themeWithId(get().selectedThemeId)) pickFirst();
    };
    const addOnTop = (theme: StyleTheme, picks = true) => {
      set({ themes: [theme, ...get().themes] });
      if (picks) pick(theme.id);
    };
    const dropThemes = (isGone: (theme: StyleTheme) => boolean) => {
      set({ themes: get().themes.filter((theme) => !isGone(theme)) });
      pickFirstIfGone();
    };

    /**
     * Applies a list that was read. Themes that were deleted or can no longer be edited are not saved any more. Their
     * unsaved text is in new private themes, which are saved instead.
     */
    const applyThemes = (themes: StyleTheme[]) => {
      for (const { id, serverId } of get().themes) {
        const now = themes.find((theme) => theme.id === id);
        if (now?.access.may_edit && now.serverId === serverId) continue;
        sync.forget(id);
        if (!now?.access.may_edit) pending.getState().discard(themePicturesKey(id));
      }
      const becameOwn = ({ id, serverId }: StyleTheme) =>
        serverId === null && themeWithId(id)?.serverId !== null;
      const newOwnThemes = themes.filter(becameOwn);
      set({ themes });
      for (const { id, name } of newOwnThemes) {
        sync.changed(id);
        notify(themeIsOwnNow(name), 'warning');
      }
    };

    const readRows = async () => {
      const rows = (await readThemeRows(http)).filter(({ id }) => !removed.has(id));
      return {
        own: rows.filter((row) => !row.is_site_wide),
        siteWide: rows.filter((row) => row.is_site_wide),
      };
    };

    const applyList = (rows: ThemeRow[], start: ThemeReadStart) => {
      const { changed, hasPicked } = sinceRead;
      applyThemes(
        themesAfterRead({
          listed: get().themes,
          rows,
          start,
          isNewer: ({ id, isDirty }) => isDirty || changed.has(id),
          defaultModel: defaultModelId(),
          makeId: generateId,
        }),
      );
      if (hasPicked) pickFirstIfGone();
      else pickFirst();
    };

    const load = async (keepsPick: boolean) => {
      const isNewest = listReads.begin();
      accessReads.begin();
      const start = themeReadStart(get().themes);
      sinceRead = { changed: new Set(), hasPicked: keepsPick || (get().isLoading && sinceRead.hasPicked) };
      set({ isLoading: true });
      let hasFailed = false;
      try {
        const { own, siteWide } = await readRows();
        if (!isNewest()) return;
        applyList(own, start);
        set({ siteWide: siteWide.map(siteWideThemeOf) });
      } catch (error) {
        if (!isNewest()) return;
        logError('Failed to load themes:', error);
        hasFailed = true;
      }
      set({ isLoading: false, hasLoaded: true, hasFailed });
      onListRead();
    };

    return {
      themes: [],
      selectedThemeId: '',
      isLoading: false,
      hasLoaded: false,
      hasFailed: false,
      siteWide: [],

      load: () => load(false),
      loadAgain: () => load(true),

      async refreshAccess() {
        const isNewest = accessReads.begin();
        const start = themeReadStart(get().themes);
        try {
          const { own } = await readRows();
          if (!isNewest()) return;
          applyThemes(themesAfterAccessRead(get().themes, own, start, defaultModelId(), generateId));
          pickFirstIfGone();
        } catch (error) {
          logError('Failed to reload theme access:', error);
        }
      },

      select: pick,

      add() {
        const theme = newPrivateTheme(generateId(), `主題 ${get().themes.length + 1}`, defaultModelId());
        addOnTop(theme);
        sync.changed(theme.id);
        // After a failed read, the new theme would look like the only one, so the list is read again.
        if (get().hasFailed) void get().loadAgain();
      },

      async remove(id) {
        const theme = themeWithId(id);
        if (!theme) return;
        const users = cardsUsingTheme(id);
        if (users > 0) {
          notify(`此主題正被 ${users} 個智能工作台使用中，無法刪除`, 'warning');
          return;
        }
        const place = get().themes.indexOf(theme);
        dropThemes((each) => each.id === id);
        pending.getState().discard(themePicturesKey(id));
        if (theme.serverId !== null) removed.add(theme.serverId);
        try {
          const serverId = await sync.remove(theme);
          if (serverId === null) return;
          removed.add(serverId);
          dropThemes((each) => each.serverId === serverId);
        } catch (error) {
          logError('Failed to delete theme from server:', error);
          if (theme.serverId !== null) removed.delete(theme.serverId);
          notify(failedWords(error, THEME_NOT_DELETED), 'error');
          set({ themes: get().themes.toSpliced(place, 0, theme) });
          if (theme.isDirty) sync.changed(id);
          pickFirstIfGone();
        }
      },

      async saveGroupOrder(ids) {
        const ordered = themesInGroupOrder(get().themes, ids);
        if (!ordered) return;
        // If the list is being read, the response may have the old order, so it is read again afterwards.
        const isOutdated = get().isLoading;
        if (isOutdated) listReads.begin();
        set({ themes: ordered.themes });
        const order = ordered.moved.flatMap(({ serverId }) => serverId ?? []);
        try {
          if (order.length > 0) await saveThemeOrder(http, order);
        } catch (error) {
          logError('Failed to save the theme order:', error);
          notify(failedWords(error, ORDER_NOT_SAVED), 'error');
        }
        if (isOutdated) await get().loadAgain();
      },

      async copySiteWide(id) {
        const press = atPress();
        try {
          const row = await copySiteWideTheme(http, id);
          dropThemes(({ serverId }) => serverId === row.id);
          // A person who has gone on, for example by typing into another theme, stays there.
          addOnTop(styleThemeOf(row, generateId(), defaultModelId()), press.isStillWaiting());
          notify('已複製主題到「私人」', 'success');
        } catch (error) {
          logError('Failed to copy global theme:', error);
          notify(failedWords(error, '複製主題失敗'), 'error');
          if (mayHaveBeenDone(error)) await get().loadAgain();
        }
      },

      rename: (id, name) => change(id, { name }),
      changePrompt: (prompt) => changePicked({ prompt }),
      changeModel: (model) => changePicked({ model }),
      changeAspectRatio: (aspectRatio) => changePicked({ aspectRatio }),
      changeQuality: (quality) => changePicked({ quality }),
      changeServerPictures(urls) {
        const pictures = themeWithId(get().selectedThemeId)?.serverImages ?? [];
        changePicked({ serverImages: urls.flatMap((url) => pictures.filter((each) => each.url === url)) });
      },
      changeLocalPictures: (images) => changePicked({ images }),
      receivePictures(picks, convert) {
        const id = get().selectedThemeId;
        if (!themeWithId(id)) return;
        const add = (pictures: File[]) =>
          change(id, { images: [...(themeWithId(id)?.images ?? []), ...pictures] });
        pending.getState().receive(themePicturesKey(id), picks, add, convert);
      },

      saveNow: sync.saveNow,
      stopSaving: sync.stop,
    };
  });

  const holdsUnsaved = () => store.getState().themes.some(({ isDirty }) => isDirty);
  const { saveNow, stopSaving } = store.getState();
  unsavedWork.hold({
    ...unsentEdits(holdsUnsaved, stopSaving),
    store: (leave) => leave === 'sign-out' && saveNow(),
  });
  store.subscribe(({ themes }, before) => {
    if (themes !== before.themes) setCount(themes.length);
  });
  return store;
}
