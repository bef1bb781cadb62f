/*
 * Keeps the person's designs in a store and carries out the actions on them: reading the list,
 * creating, opening and deleting. Two gates order overlapping work, one for reads of the list and
 * one for openings, so that a late answer does not replace a newer one. Creating and deleting go
 * to the site first and then change the rows through `changeFiles`. Opening leaves the saving of
 * the current canvas to the persistence and hands it two callbacks: one reads the next design, the
 * other tells whether the person still wants it.
 */
import type { HttpClient } from '@velmora/core/http/http-client';
import { createLatestGate } from '@velmora/core/async/latest-gate';
import { logError } from '@velmora/core/http/log-error';
import { NEW_CANVAS } from '@velmora/core/media-editor/image-editor/canvas-size';
import type { EditFileRow, MadeEditFile } from '@velmora/core/media-editor/image-editor/edit-file-endpoints';
import {
  createEditFile,
  deleteEditFile,
  readEditFile,
  readEditFiles,
  updateEditFile,
} from '@velmora/core/media-editor/image-editor/edit-file-requests';
import { failedRead, mapRead, READING, loadedRead, type Read } from '@velmora/core/async/read';
import { atPress } from '@velmora/core/web/press/at-press';
import { useStore } from 'zustand';
import { createStore, type StoreApi } from 'zustand/vanilla';
import type { EditFilePersistence } from './edit-file-persistence';
import type { EditorHistoryState } from './editor-history';
import type { ImageEditorStore } from './image-editor-state';

const DESIGNS_UNREAD = '讀不到你的設計。';

export interface EditFileListParts {
  http: HttpClient;
  editor: ImageEditorStore;
  history: Pick<EditorHistoryState, 'initialize'>;
  persistence: Pick<EditFilePersistence, 'replaceCanvas' | 'deleteDesign'>;
}

export interface EditFileListState {
  files: Read<readonly EditFileRow[]>;
  /** Whether another design is being opened. */
  isSwitching: boolean;

  /**
   * A failed request does not reject this promise. It shows in `files`, unless rows were loaded
   * before: then those stay.
   */
  load(): Promise<void>;
  /** Returns null if that failed. */
  create(name: string, description?: string): Promise<MadeEditFile | null>;
  /** Returns whether the design was opened. The current one is saved first. */
  open(id: string): Promise<boolean>;
  /**
   * Returns whether the design was created. That is true even if it was not opened, for example
   * because the person went on with something else.
   */
  createAndOpen(name: string, description?: string): Promise<boolean>;
  remove(id: string): Promise<boolean>;
}

export type EditFileList = StoreApi<EditFileListState>;

/** The list in 「設計檔案」. */
export function createEditFileList({ http, editor, history, persistence }: EditFileListParts): EditFileList {
  const reads = createLatestGate();
  const opens = createLatestGate();
  let isReading = false;

  return createStore<EditFileListState>()((set, get) => {
    const changeFiles = (change: (files: readonly EditFileRow[]) => readonly EditFileRow[]) => {
      const files = mapRead(get().files, change);
      set({ files });
      // If the list is being read, the response may lack this change, and if it was never read, the change alone is not
      // the whole list. So it is read again.
      if (isReading || files.state !== 'loaded') void get().load();
    };

    return {
      files: READING,
      isSwitching: false,

      async load() {
        const isNewest = reads.begin();
        isReading = true;
        if (get().files.state === 'failed') set({ files: READING });
        // These rows stay if the request fails. They cannot be outdated by then, because a change
        // made during the read starts a newer one, and this one then stops at the gate.
        let files = get().files;
        try {
          files = loadedRead(await readEditFiles(http));
        } catch (error) {
          logError('Failed to load designs:', error);
          if (files.state !== 'loaded') files = failedRead(DESIGNS_UNREAD, () => void get().load());
        }
        // An overtaken read must not clear `isReading` either: the flag belongs to the newest
        // read.
        if (!isNewest()) return;
        isReading = false;
        set({ files });
      },

      async create(name, description) {
        const editor_data = { canvas: NEW_CANVAS, layers: [] };
        try {
          const made = await createEditFile(http, { name, editor_data });
          // The first request carries the name and an empty canvas. The description takes a second
          // one, and is then added to the row by hand.
          if (description) await updateEditFile(http, made.id, { description });
          const file = description ? { ...made, description } : made;
          // The new design goes to the top. Dropping a row with the same id keeps the design from
          // being listed twice.
          changeFiles((files) => [file, ...files.filter(({ id }) => id !== file.id)]);
          return file;
        } catch (error) {
          logError('Failed to create design:', error);
          return null;
        }
      },

      async open(id) {
        if (id === editor.getState().currentFileId) return true;
        const isNewest = opens.begin();
        let press = atPress();
        const prepare = async () => {
          // If the current canvas could not be saved, the person was just asked whether to leave it. Their answer then
          // counts as the press that opens the design.
          press = atPress();
          const file = await readEditFile(http, id);
          const data = file.editor_data;
          if (!data || !isNewest()) return null;
          // The reading is over by now, so the file, its layers and the history change together
          // without an `await` in between.
          return () => {
            const { setFile, loadSaved } = editor.getState();
            setFile(file);
            loadSaved(data);
            history.initialize(data);
          };
        };
        /** A person who has gone on with the current canvas keeps it. */
        const isWanted = () => {
          if (press.isStillWaiting()) return true;
          press.ifStillWaiting(() => void get().open(id), { title: '剛才選的設計還沒有開啟' });
          return false;
        };
        set({ isSwitching: true });
        try {
          return await persistence.replaceCanvas(prepare, { leavesDesign: true, isWanted });
        } catch (error) {
          logError('Failed to switch design:', error);
          return false;
        } finally {
          // If B is picked while A is still being opened, the end of A leaves the flag set for B.
          if (isNewest()) set({ isSwitching: false });
        }
      },

      async createAndOpen(name, description) {
        const press = atPress();
        const made = await get().create(name, description);
        if (!made) return false;
        await press.ifStillWaiting(() => get().open(made.id), { title: `已建立「${made.name}」` });
        return true;
      },

      async remove(id) {
        try {
          // The request is passed as a callback, so the persistence runs it and can fit it in with
          // the saves of that design. The row is removed after this has succeeded.
          await persistence.deleteDesign(id, () => deleteEditFile(http, id));
          changeFiles((files) => files.filter((file) => file.id !== id));
          return true;
        } catch (error) {
          logError('Failed to delete design:', error);
          return false;
        }
      },
    };
  });
}

export function useEditFileList<Value>(
  list: EditFileList,
  selector: (state: EditFileListState) => Value,
): Value {
  return useStore(list, selector);
}
