import type { HttpClient } from '@velmora/core/http/http-client';
import { mayHaveBeenDone } from '@velmora/core/http/request-failures';
import type { StyleTheme } from '@velmora/core/media-editor/theme/style-theme';
import type { ThemeFields, ThemeRow } from '@velmora/core/media-editor/theme/theme-endpoints';
import {
  createTheme,
  deleteTheme,
  readThemeRows,
  updateTheme,
} from '@velmora/core/media-editor/theme/theme-requests';
import { systemTimers, type Timers } from '@velmora/core/time/timers';
import { dataAddressOf } from '@velmora/core/web/platform/data-address-of';

/** How long the typing has to pause before a theme is saved. */
export const THEME_SAVE_WAIT_MS = 1000;
/** How long a theme shows that it was saved. */
export const SAVED_STATE_MS = 2000;

export interface ThemeSyncParts {
  http: HttpClient;
  read(id: string): StyleTheme | undefined;
  /** Does nothing for a theme that is not listed. */
  write(id: string, change: Partial<StyleTheme>): void;
  timers?: Pick<Timers, 'after'>;
  /** Writes a picture out as an address that carries its bytes. */
  toDataAddress?(picture: File): Promise<string>;
}

export interface ThemeSync {
  /**
   * Saves the theme after a pause, counted from the newest change. Without `change`, what is still unsaved is tried again.
   * Call it before `change` is written to the theme.
   */
  changed(id: string, change?: Partial<StyleTheme>): void;
  /** Drops the waiting save, and ignores the answer of one that is under way. */
  forget(id: string): void;
  /** Deletes at the site what a save has made or still makes there. Returns the id that it had. Rejects when refused. */
  remove(theme: StyleTheme): Promise<string | null>;
  stop(): void;
}

interface Save {
  /** The row that the site answered, or null when the save failed. */
  ended: Promise<ThemeRow | null>;
}

/** Saves the themes of the page, also when their tab is closed. One theme has one request out at a time. */
export function createThemeSync({
  http,
  read,
  write,
  timers = systemTimers,
  toDataAddress = dataAddressOf,
}: ThemeSyncParts): ThemeSync {
  const waits = new Map<string, () => void>();
  const saves = new Map<string, Save>();
  const changes = new Map<string, number>();
  /** What was changed here and is not saved yet. Only this is sent: somebody else may have changed the rest. */
  const unsaved = new Map<string, Partial<StyleTheme>>();
  /** The same for every try to create a theme, so that a lost response makes no second one. */
  const clientKeys = new Map<string, string>();
  /** The stored pictures that were taken off a theme here. Any other one that this page does not show is a colleague's. */
  const takenOff = new Set<string>();
  /** The stored pictures of a theme before a save whose response was lost. The save may have stored its own since. */
  const beforeLostSave = new Map<string, ThemeRow['images']>();
  let isStopped = false;

  function wait(id: string): void {
    endWait(id);
    if (isStopped) return;
    const due = () => {
      waits.delete(id);
      if (saves.has(id)) wait(id);
      else begin(id);
    };
    waits.set(id, timers.after(THEME_SAVE_WAIT_MS, due));
  }

  function endWait(id: string): void {
    waits.get(id)?.();
    waits.delete(id);
  }

  function begin(id: string): void {
    const theme = read(id);
    if (!theme?.isDirty || !theme.access.may_edit) return;
    const isCurrent = () => !isStopped && saves.get(id) === save;
    const save: Save = { ended: send(theme, isCurrent) };
    saves.set(id, save);
    void save.ended.then(() => isCurrent() && saves.delete(id));
  }

  async function send(theme: StyleTheme, isCurrent: () => boolean): Promise<ThemeRow | null> {
    const { id, images: sent, serverImages: kept } = theme;
    const version = changes.get(id);
    const changed = unsaved.get(id) ?? {};
    unsaved.delete(id);
    write(id, { syncStatus: 'syncing' });
    try {
      const row =
        theme.serverId === null ? await create(theme) : await update(theme, theme.serverId, changed);
      const now = read(id);
      if (!now || !isCurrent()) return row;
      // The site adds the sent pictures at the end. One that was taken off meanwhile goes with the next save.
      const unwanted = row.images
        .slice(row.images.length - sent.length)
        .filter((_, at) => !now.images.includes(sent[at]!));
      const serverImages = [
        ...now.serverImages.filter(({ id: media }) => hasPicture(row.images, media)),
        ...picturesNotIn(row.images, [...kept, ...unwanted]),
      ];
      if (unwanted.length > 0) {
        for (const picture of unwanted) takenOff.add(picture.id);
        unsaved.set(id, { ...unsaved.get(id), serverImages });
      }
      write(id, {
        serverId: row.id,
        images: now.images.filter((picture) => !sent.includes(picture)),
        serverImages,
        ...(theme.serverId === null && { access: row.access }),
        syncStatus: 'synced',
        isDirty: changes.get(id) !== version,
      });
      timers.after(SAVED_STATE_MS, () => {
        if (!isStopped && read(id)?.syncStatus === 'synced') write(id, { syncStatus: 'idle' });
      });
      return row;
    } catch (error) {
      console.error('Failed to sync theme:', error);
      if (isCurrent()) {
        unsaved.set(id, { ...changed, ...unsaved.get(id) });
        write(id, { syncStatus: 'error' });
      }
      return null;
    }
  }

  async function create(theme: StyleTheme): Promise<ThemeRow> {
    const clientKey = clientKeys.get(theme.id) ?? crypto.randomUUID();
    const images = await Promise.all(theme.images.map(toDataAddress));
    clientKeys.set(theme.id, clientKey);
    try {
      return await createTheme(http, { ...fieldsOf(theme), images, client_key: clientKey });
    } catch (error) {
      if (!mayHaveBeenDone(error)) clientKeys.delete(theme.id);
      throw error;
    }
  }

  async function update(
    theme: StyleTheme,
    serverId: string,
    changed: Partial<StyleTheme>,
  ): Promise<ThemeRow> {
    const images = await Promise.all(theme.images.map(toDataAddress));
    const { name, prompt, model, aspectRatio, quality } = changed;
    const fields = { name, prompt, model, aspect_ratio: aspectRatio, quality };
    if (changed.images === undefined && changed.serverImages === undefined)
      return updateTheme(http, serverId, fields);

    const stored = (await readThemeRows(http)).find(({ id }) => id === serverId)?.images ?? [];
    const known = beforeLostSave.get(theme.id) ?? stored;
    const ofColleagues = picturesNotIn(stored, theme.serverImages).filter(
      ({ id }) => !takenOff.has(id) && hasPicture(known, id),
    );
    const kept = [...theme.serverImages, ...ofColleagues].map(({ id }) => id);
    // Where none goes, none is named: a colleague may be adding another one just now.
    const mayTakeOff = changed.serverImages !== undefined || beforeLostSave.has(theme.id);
    try {
      const row = await updateTheme(http, serverId, {
        ...fields,
        ...(mayTakeOff && { keep_media_ids: kept }),
        images,
      });
      beforeLostSave.delete(theme.id);
      return row;
    } catch (error) {
      if (mayHaveBeenDone(error)) beforeLostSave.set(theme.id, known);
      throw error;
    }
  }

  return {
    changed(id, change = {}) {
      changes.set(id, (changes.get(id) ?? 0) + 1);
      if (change.serverImages) {
        for (const picture of picturesNotIn(read(id)?.serverImages ?? [], change.serverImages))
          takenOff.add(picture.id);
      }
      unsaved.set(id, { ...unsaved.get(id), ...change });
      wait(id);
    },
    forget(id) {
      endWait(id);
      saves.delete(id);
      unsaved.delete(id);
      clientKeys.delete(id);
    },
    async remove(theme) {
      endWait(theme.id);
      const saved = await saves.get(theme.id)?.ended;
      let serverId = theme.serverId ?? saved?.id ?? null;
      // A create whose response was lost may have made the theme. Sent again, it tells the theme's id.
      if (serverId === null && clientKeys.has(theme.id)) serverId = (await create(theme)).id;
      if (serverId === null) return null;
      await deleteTheme(http, serverId);
      return serverId;
    },
    stop() {
      isStopped = true;
      for (const end of waits.values()) end();
      waits.clear();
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

/** The pictures that a save has stored: those of its response that the theme did not have before. */
const picturesNotIn = (pictures: ThemeRow['images'], known: ThemeRow['images']) =>
  pictures.filter(({ id }) => !hasPicture(known, id));

const hasPicture = (pictures: ThemeRow['images'], id: string) => pictures.some((each) => each.id === id);
