import type { ImportFacts, ImportSettings } from '@velmora/core/custom-table/transfer/transfer-endpoints';
import {
  CHECK_FAILED,
  fileIsTooBig,
  fileTooBigLine,
  START_FAILED,
  START_UNSURE,
  type ImportOptionMode,
  type ImportPeopleMode,
} from '@velmora/core/custom-table/transfer/transfer-words';
import { errorMessage } from '@velmora/core/http/failure-lines';
import { formatFileSize } from '@velmora/core/media-file/file-words';
import { createStore, type StoreApi } from 'zustand/vanilla';

export interface TableImportState {
  optionMode: ImportOptionMode;
  peopleMode: ImportPeopleMode;
  /** Empty if no file is selected. */
  fileName: string;
  /** As a text with a unit. */
  fileSize: string;
  /** What the site has found in the selected file. */
  checked: ImportFacts | null;
  /** Why a file was refused or a request has failed. */
  why: string;
  /** Whether the file is being checked. */
  busy: boolean;
  /** Whether the import is being started. */
  running: boolean;
  /** Whether an import was started in this dialog. */
  started: boolean;

  setOptionMode(mode: ImportOptionMode): void;
  setPeopleMode(mode: ImportPeopleMode): void;
  refuseTooBig(file: File, maxKb: number): void;
  /** Selects a file and checks it on the site. `maxKb` is null if the limit of the site is unknown. */
  take(file: File | null, maxKb: number | null): Promise<void>;
  startImport(settings: ImportSettings): Promise<void>;
}

export type TableImportStore = StoreApi<TableImportState>;

export interface TableImportParts {
  check(file: File): Promise<ImportFacts>;
  start(importId: string, settings: ImportSettings): Promise<void>;
  onStarted(): void;
}

/** 匯入資料. One file at a time is selected and checked, and then imported in the background. */
export function createTableImportStore({ check, start, onStarted }: TableImportParts): TableImportStore {
  return createStore<TableImportState>((set, get) => {
    /** The selected file. Another one may be selected during a request. */
    let held: File | null = null;

    const hold = (file: File | null, why = '') => {
      held = file;
      const named = { fileName: file?.name ?? '', fileSize: file ? formatFileSize(file.size) : '' };
      set({ ...named, checked: null, why, busy: false });
    };

    return {
      optionMode: 'ignore',
      peopleMode: 'both',
      fileName: '',
      fileSize: '',
      checked: null,
      why: '',
      busy: false,
      running: false,
      started: false,

      setOptionMode: (optionMode) => set({ optionMode }),
      setPeopleMode: (peopleMode) => set({ peopleMode }),
      refuseTooBig: (file, maxKb) => hold(file, fileTooBigLine(file, maxKb)),

      async take(file, maxKb) {
        if (file && fileIsTooBig(file, maxKb)) return get().refuseTooBig(file, maxKb);
        hold(file);
        if (!file) return;
        set({ busy: true });
        try {
          const checked = await check(file);
          if (held === file) set({ checked, busy: false });
        } catch (error) {
          if (held === file) set({ why: errorMessage(error, CHECK_FAILED), busy: false });
        }
      },

      async startImport(settings) {
        const { checked, running, fileName } = get();
        if (!checked || running) return;
        const file = held;
        set({ running: true, why: '' });
        try {
          await start(checked.import_id, settings);
        } catch (error) {
          const line = errorMessage(error, START_FAILED, START_UNSURE);
          set({ running: false, why: held === file ? line : `「${fileName}」：${line}` });
          return;
        }
        if (held === file) hold(null);
        set({ running: false, started: true });
        onStarted();
      },
    };
  });
}

/** If the file has no column of the table, there is nothing to import. */
export const mayStartImport = ({ checked, running }: TableImportState): boolean =>
  !!checked && checked.known_fields.length > 0 && !running;

/** Choices can only be added by people who may edit the fields. */
export const importSettingsOf = (
  { optionMode, peopleMode }: Pick<TableImportState, 'optionMode' | 'peopleMode'>,
  canEditFields: boolean,
): ImportSettings => ({
  options: canEditFields ? optionMode : 'ignore',
  people: peopleMode === 'both' ? ['email', 'name'] : [peopleMode],
});
