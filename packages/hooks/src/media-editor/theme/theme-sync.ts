import type { HttpClient } from '@velmora/core/http/http-client';
import { logError } from '@velmora/core/http/log-error';
import { mayHaveBeenDone } from '@velmora/core/http/request-failures';
import { type StyleTheme, styleThemeOf } from '@velmora/core/media-editor/theme/style-theme';
import type { ThemeFields, ThemeRow } from '@velmora/core/media-editor/theme/theme-endpoints';
import {
  createTheme,
  deleteTheme,
  lookForTheme,
  readThemeRows,
  updateTheme,
} from '@velmora/core/media-editor/theme/theme-requests';
import { siteTimers } from '@velmora/core/time/site-time';
import { systemTimers, type Timers } from '@velmora/core/time/timers';
import { dataUrlOf } from '@velmora/core/web/platform/data-url-of';
import { type OverwrittenTextWatch, watchForOverwrittenText } from '../../shared/overwritten-text';

/** A theme is saved after this pause in the typing. */
export const THEME_SAVE_WAIT_MS = 1000;
/** How long a theme shows that it was saved. */
const SAVED_STATE_MS = 2000;

export type ThemeText = 'name' | 'prompt';

export interface ThemeSyncParts {
  http: HttpClient;
  read(id: string): StyleTheme | undefined;
  /** Does nothing if the theme is not in the list. */
  write(id: string, change: Partial<StyleTheme>): void;
  /** Called if a save finds that a theme was deleted or may no longer be edited. */
  onNotEditable(): void;
  /** Called if a save replaces what a colleague has written since the person began to type. */
  onTextOverwritten(theme: StyleTheme, text: ThemeText, lost: string): void;
  timers?: Pick<Timers, 'after'>;
  /** Converts a picture to a data URL. */
  toDataUrl?(picture: File): Promise<string>;
}

export interface ThemeSync {
  /**
   * Saves the theme after a pause, which starts again with each change. Without `change`, saves a new theme, or earlier
   * changes that could not be saved. Must be called before `change` is applied to the theme.
   */
  changed(id: string, change?: Partial<StyleTheme>): void;
  /** Cancels a planned save, and ignores the response of a running one. */
  forget(id: string): void;
  /**
   * Deletes the theme on the site, also if its first save is still running. Returns its id on the site. Rejects if the
   * site refuses.
   */
  remove(theme: StyleTheme): Promise<string | null>;
  /** Saves the waiting changes without the pause. Resolves when all requests have ended. */
  saveNow(): Promise<void>;
  stop(): void;
}

interface Save {
  /** Resolves to the row in the site's response, or to null if the save failed. */
  ended: Promise<ThemeRow | null>;
}

/** Saves the themes, even if their tab is closed. Each theme has only one running request at a time. */
export function createThemeSync({
  http,
  read,
  write,
  onNotEditable,
  onTextOverwritten,
  timers = systemTimers,
  toDataUrl = dataUrlOf,
}: ThemeSyncParts): ThemeSync {
  const saveTimers = new Map<string, () => void>();
  const saves = new Map<string, Save>();
  /** How often each theme was changed. If the number differs after a save, there are newer changes. */
  const changeCounts = new Map<string, number>();
  /** The changes that are not saved yet. Only these are sent, because others may have changed the remaining values. */
  const unsaved = new Map<string, Partial<StyleTheme>>();
  /** For each theme with unsaved changes. */
  const textWatches = new Map<string, Record<ThemeText, OverwrittenTextWatch>>();
  /** For themes whose creation got no response. Each finds the theme if the site has created it. */
  const lostCreates = new Map<string, ReturnType<typeof lookForTheme>>();
  /**
   * The stored pictures that the person has removed here. Other pictures that are missing on this page were added by
   * colleagues.
   */
  const removedPictures = new Set<string>();
  /** The new pictures that the running save of a theme has sent, and those that the site had before it. */
  const sentPictures = new Map<string, { files: readonly File[]; before: ThemeRow['images'] }>();
  /** The ids of new pictures that the site has stored although the response was lost. */
  const storedAs = new WeakMap<File, string>();
  let isStopped = false;

  function scheduleSave(id: string): void {
    cancelSaveTimer(id);
    if (isStopped) return;
    const onTimer = () => {
      saveTimers.delete(id);
      if (saves.has(id)) scheduleSave(id);
      else startSave(id);
    };
    saveTimers.set(id, timers.after(THEME_SAVE_WAIT_MS, onTimer));
  }

  function cancelSaveTimer(id: string): void {
    saveTimers.get(id)?.();
    saveTimers.delete(id);
  }

  function startSave(id: string): void {
    const theme = read(id);
    if (!theme?.isDirty || !theme.access.may_edit) return;
    const isCurrent = () => !isStopped && saves.get(id) === save;
    const save: Save = { ended: send(theme, isCurrent) };
    saves.set(id, save);
    void save.ended.then(() => isCurrent() && saves.delete(id));
  }

  async function send(theme: StyleTheme, isCurrent: () => boolean): Promise<ThemeRow | null> {
    const { id, images: sent, serverImages: kept } = theme;
    const countBefore = changeCounts.get(id);
    const changed = unsaved.get(id) ?? {};
    unsaved.delete(id);
    write(id, { syncStatus: 'syncing' });
    const watches = textWatches.get(id);
    watches?.name.beforeSave(theme.name);
    watches?.prompt.beforeSave(theme.prompt);
    try {
      const made = theme.serverId ?? (await madeByLostCreate(id));
      const row = made === null ? await create(theme) : await update(theme, made, changed);
      sentPictures.delete(id);
      const now = read(id);
      if (!now || !isCurrent()) return row;
      // The site adds the new pictures at the end. Those that the person has removed meanwhile are removed by the next
      // save.
      const unwanted = row.images
        .slice(row.images.length - sent.length)
        .filter((_, at) => !now.images.includes(sent[at]!));
      const serverImages = [
        ...now.serverImages.filter(({ id: media }) => hasPicture(row.images, media)),
        ...picturesNotIn(row.images, [...kept, ...unwanted]),
      ];
      if (unwanted.length > 0) {
        for (const picture of unwanted) removedPictures.add(picture.id);
        unsaved.set(id, { ...unsaved.get(id), serverImages });
      }
      write(id, {
        serverId: row.id,
        images: now.images.filter((picture) => !sent.includes(picture)),
        serverImages,
        ...(theme.serverId === null && { access: row.access }),
        syncStatus: 'synced',
        isDirty: changeCounts.get(id) !== countBefore,
      });
      if (changeCounts.get(id) === countBefore) textWatches.delete(id);
      timers.after(SAVED_STATE_MS, () => {
        if (!isStopped && read(id)?.syncStatus === 'synced') write(id, { syncStatus: 'idle' });
      });
      return row;
    } catch (error) {
      logError('Failed to sync theme:', error);
      if (isCurrent()) {
        unsaved.set(id, { ...changed, ...unsaved.get(id) });
        write(id, { syncStatus: mayHaveBeenDone(error) ? 'unsure' : 'error' });
        if (!mayHaveBeenDone(error)) sentPictures.delete(id);
      }
      return null;
    }
  }

  async function create(theme: StyleTheme): Promise<ThemeRow> {
    const { id, images: files } = theme;
    const look = lookForTheme(http, theme.name);
    sentPictures.set(id, { files, before: [] });
    try {
      const images = await Promise.all(files.map(toDataUrl));
      return await createTheme(http, { ...fieldsOf(theme), images }, look);
    } catch (error) {
      if (mayHaveBeenDone(error)) lostCreates.set(id, look);
      throw error;
    }
  }

  async function madeByLostCreate(id: string): Promise<string | null> {
    const made = await lostCreates.get(id)?.();
    lostCreates.delete(id);
    if (!made) return null;
    write(id, { serverId: made.data.id });
    return made.data.id;
  }

  /** The request always has the whole theme, so what was not changed here is sent as the site has it now. */
  function update(theme: StyleTheme, serverId: string, changed: Partial<StyleTheme>): Promise<ThemeRow> {
    return updateTheme(http, serverId, async () => {
      const newest = (await readThemeRows(http)).find(({ id }) => id === serverId);
      if (!newest?.access.may_edit) onNotEditable();
      for (const text of ['name', 'prompt'] as const) {
        if (newest && changed[text] !== undefined)
          textWatches.get(theme.id)?.[text].afterRead(newest[text], siteTimers.now(), changed[text]);
      }
      const { images: stored } = newest ?? { images: theme.serverImages };
      findSentPictures(theme, stored);
      const files = theme.images.filter((file) => !hasPicture(stored, storedAs.get(file)));
      if (files.length > 0) sentPictures.set(theme.id, { files, before: stored });
      const images = await Promise.all(files.map(toDataUrl));
      const listed = changed.serverImages ? theme.serverImages : [];
      const kept = [
        ...listed.filter(({ id }) => hasPicture(stored, id)),
        ...picturesNotIn(stored, listed).filter(({ id }) => !removedPictures.has(id)),
      ];
      return {
        ...fieldsOf({ ...theme, ...(newest && styleThemeOf(newest, theme.id, theme.model)), ...changed }),
        ...(images.length > 0 && { images }),
        keep_media_ids: kept.map(({ id }) => id),
      };
    });
  }

  function watchTexts(id: string): void {
    const theme = read(id);
    if (!theme) return;
    const watch = (text: ThemeText) =>
      watchForOverwrittenText(theme[text], (lost) => onTextOverwritten(theme, text, lost));
    textWatches.set(id, { name: watch('name'), prompt: watch('prompt') });
  }

  /** If an earlier save got no response, its pictures may be there. The site adds them at the end. */
  function findSentPictures(theme: StyleTheme, stored: ThemeRow['images']): void {
    const sent = sentPictures.get(theme.id);
    if (!sent) return;
    const added = picturesNotIn(stored, sent.before);
    if (added.length < sent.files.length) return;
    for (const [at, file] of sent.files.entries()) {
      const { id } = added[at]!;
      storedAs.set(file, id);
      if (!theme.images.includes(file)) removedPictures.add(id);
    }
  }

  return {
    changed(id, change = {}) {
      changeCounts.set(id, (changeCounts.get(id) ?? 0) + 1);
      if (!textWatches.has(id)) watchTexts(id);
      if (change.serverImages) {
        for (const picture of picturesNotIn(read(id)?.serverImages ?? [], change.serverImages))
          removedPictures.add(picture.id);
      }
      unsaved.set(id, { ...unsaved.get(id), ...change });
      scheduleSave(id);
    },
    forget(id) {
      cancelSaveTimer(id);
      saves.delete(id);
      unsaved.delete(id);
      lostCreates.delete(id);
      textWatches.delete(id);
    },
    async remove(theme) {
      cancelSaveTimer(theme.id);
      const saved = await saves.get(theme.id)?.ended;
      let serverId = theme.serverId ?? saved?.id ?? null;
      serverId ??= await madeByLostCreate(theme.id);
      if (serverId === null) return null;
      await deleteTheme(http, serverId);
      return serverId;
    },
    async saveNow() {
      const allEnded = () => Promise.all([...saves.values()].map(({ ended }) => ended));
      await allEnded();
      for (const id of saveTimers.keys()) {
        cancelSaveTimer(id);
        startSave(id);
      }
      await allEnded();
    },
    stop() {
      isStopped = true;
      for (const end of saveTimers.values()) end();
      saveTimers.clear();
    },
  };
}

const fieldsOf = ({ name, prompt, model, aspectRatio, quality }: StyleTheme): ThemeFields => ({
  name,
  prompt,
  model,
  aspect_ratio: aspectRatio,
  quality,
});

/** The pictures that are missing in `known`. */
const picturesNotIn = (pictures: ThemeRow['images'], known: ThemeRow['images']) =>
  pictures.filter(({ id }) => !hasPicture(known, id));

const hasPicture = (pictures: ThemeRow['images'], id: string | undefined) =>
  pictures.some((each) => each.id === id);
