import type { HttpClient } from '@velmora/core/http/http-client';
import { withKnown } from '@velmora/core/form/with-known';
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
import { ALWAYS_ONLINE } from '@velmora/core/platform/always-online';
import { createDebouncedSave, type DebouncedSave } from '@velmora/core/save/debounced-save';
import { systemTimers, type Timers } from '@velmora/core/time/timers';
import { dataUrlOf } from '@velmora/core/web/platform/data-url-of';

/** A theme is saved after this pause in the typing. */
export const THEME_SAVE_WAIT_MS = 1000;
/** How long a theme shows that it was saved. */
const SAVED_STATE_MS = 2000;

export interface ThemeSyncParts {
  http: HttpClient;
  read(id: string): StyleTheme | undefined;
  /** Does nothing if the theme is not in the list. */
  write(id: string, change: Partial<StyleTheme>): void;
  /** Called if a save finds that a theme was deleted or may no longer be edited. */
  onNotEditable(): void;
  timers?: Pick<Timers, 'after'>;
  /** Converts a picture to a data URL. */
  toDataUrl?(picture: File): Promise<string>;
}

export interface ThemeSync {
  /**
   * Saves the theme after a pause, which starts again with each change. Without `change`, saves a new theme, or earlier
   * changes. Must be called before `change` is applied to the theme.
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

interface ThemeSave {
  edits: DebouncedSave<StyleTheme>;
  /**
   * The id on the site of a theme that this page has created. The theme itself lacks it if it was being deleted when the
   * id became known, and came back because the site refused that.
   */
  madeAs: string | null;
}

/** Saves the themes, even if their tab is closed. Each theme has only one running request at a time. */
export function createThemeSync({
  http,
  read,
  write,
  onNotEditable,
  timers = systemTimers,
  toDataUrl = dataUrlOf,
}: ThemeSyncParts): ThemeSync {
  const saves = new Map<string, ThemeSave>();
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

  function saveOf(id: string): ThemeSave {
    const known = saves.get(id);
    if (known) return known;
    const save: ThemeSave = {
      // Only the changes are sent, because others may have changed the remaining values.
      edits: createDebouncedSave<StyleTheme>({
        send: (changed) => send(id, save, changed),
        mayStart() {
          const theme = read(id);
          return !isStopped && saves.get(id) === save && theme?.isDirty === true && theme.access.may_edit;
        },
        connection: http.connection ?? ALWAYS_ONLINE,
        timers,
        unsavedWork: null,
      }),
      madeAs: null,
    };
    saves.set(id, save);
    return save;
  }

  async function send(id: string, save: ThemeSave, changed: Partial<StyleTheme>): Promise<void> {
    const theme = read(id);
    if (!theme) return;
    const { images: sent, serverImages: kept } = theme;
    const isCurrent = () => !isStopped && saves.get(id) === save;
    write(id, { syncStatus: 'syncing' });
    try {
      const made = theme.serverId ?? save.madeAs ?? (await madeByLostCreate(id));
      const answer = made === null ? await create(theme) : await update(theme, made, changed);
      const row = withKnown(answer, { images: kept });
      save.madeAs = row.id;
      const now = read(id);
      if (!now || !isCurrent()) return;
      sentPictures.delete(id);
      // The site adds the new pictures at the end. Those that the person has removed meanwhile are removed by the next
      // save.
      const unwanted = row.images
        .slice(row.images.length - sent.length)
        .filter((_, at) => !now.images.includes(sent[at]!));
      const serverImages = [
        ...now.serverImages.filter(({ id: media }) => hasPicture(row.images, media)),
        ...picturesNotIn(row.images, [...kept, ...unwanted]),
      ];
      for (const picture of unwanted) removedPictures.add(picture.id);
      write(id, {
        serverId: row.id,
        images: now.images.filter((picture) => !sent.includes(picture)),
        serverImages,
        ...(theme.serverId === null && { access: row.access }),
        syncStatus: 'synced',
        isDirty: save.edits.isOutdated(),
      });
      timers.after(SAVED_STATE_MS, () => {
        if (!isStopped && read(id)?.syncStatus === 'synced') write(id, { syncStatus: 'idle' });
      });
    } catch (error) {
      logError('Failed to sync theme:', error);
      if (isCurrent()) {
        write(id, { syncStatus: mayHaveBeenDone(error) ? 'unsure' : 'error' });
        if (!mayHaveBeenDone(error)) sentPictures.delete(id);
      }
      throw error;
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
    saveOf(id).madeAs = made.data.id;
    write(id, { serverId: made.data.id });
    return made.data.id;
  }

  /** The request always has the whole theme, so what was not changed here is sent as the site has it now. */
  function update(theme: StyleTheme, serverId: string, changed: Partial<StyleTheme>): Promise<ThemeRow> {
    return updateTheme(http, serverId, async () => {
      const stillThere = (await readThemeRows(http)).find(({ id }) => id === serverId);
      const newest = stillThere && withKnown(stillThere, { images: theme.serverImages });
      if (!newest?.access.may_edit) onNotEditable();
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

  /** If an earlier save got no response, the site may have stored its pictures. It adds new pictures at the end. */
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
      if (change.serverImages) {
        for (const picture of picturesNotIn(read(id)?.serverImages ?? [], change.serverImages))
          removedPictures.add(picture.id);
      }
      // The id is only included because an empty change would not be sent, and a new theme has no other change.
      saveOf(id).edits.queue({ id, ...change }, THEME_SAVE_WAIT_MS);
    },
    forget(id) {
      saves.delete(id);
      lostCreates.delete(id);
    },
    async remove(theme) {
      const save = saves.get(theme.id);
      await save?.edits.flush();
      const serverId = theme.serverId ?? save?.madeAs ?? (await madeByLostCreate(theme.id));
      if (serverId === null) return null;
      await deleteTheme(http, serverId);
      saves.delete(theme.id);
      return serverId;
    },
    async saveNow() {
      await Promise.all([...saves.values()].map(({ edits }) => edits.flush()));
    },
    stop: () => void (isStopped = true),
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
