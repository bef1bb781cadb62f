import type { GridColumn } from '@velmora/core/dataset/columns/grid-column';
import { isPlainRecord } from '@velmora/core/value/is-plain-record';
import { parsedJson } from '@velmora/core/json/parsed-json';
import type { LocalMemory } from '@velmora/core/platform/platform-interfaces';
import { rememberText } from '@velmora/core/platform/remember-text';
import { createStore, type StoreApi } from 'zustand/vanilla';

export type GridWidths = Readonly<Record<string, number>>;

/** The settings of a Dataset View on this device. */
export interface GridSetting {
  /** In pixels, by column id. Includes hidden columns, for when they are shown again. */
  widths: GridWidths;
  /** The order of the rows, which an older version of the program has stored here. */
  order: unknown;
}

export interface GridSettingState {
  /** By view id. Each is read from the device once. */
  settings: Readonly<Record<string, GridSetting>>;
  /** The id of the shown view. */
  viewId: string | null;
}

export interface GridSettings {
  store: StoreApi<GridSettingState>;
  select(viewId: string | null): void;
  setWidth(columnId: string, px: number): void;
  legacyOrder(viewId: string): unknown;
}

type Memory = Pick<LocalMemory, 'read' | 'write'>;

export function createGridSettingStore({ memory }: { memory: Memory }): GridSettings {
  const store = createStore<GridSettingState>(() => ({ settings: {}, viewId: null }));
  const settingOf = (viewId: string) => store.getState().settings[viewId] ?? readSetting(memory, viewId);
  const hold = (viewId: string, setting: GridSetting) =>
    store.setState(({ settings }) => ({ settings: { ...settings, [viewId]: setting }, viewId }));

  return {
    store,
    select(viewId) {
      if (viewId === null) store.setState({ viewId });
      else hold(viewId, settingOf(viewId));
    },
    setWidth(columnId, px) {
      const { viewId } = store.getState();
      if (viewId === null) return;
      const held = settingOf(viewId);
      const setting = { ...held, widths: { ...held.widths, [columnId]: px } };
      hold(viewId, setting);
      rememberText(memory, keyOf(viewId), JSON.stringify(setting));
    },
    legacyOrder: (viewId) => settingOf(viewId).order,
  };
}

const NO_WIDTHS: GridWidths = {};

/** The stored widths of the shown view. */
export const storedWidths = ({ settings, viewId }: GridSettingState): GridWidths =>
  (viewId === null ? undefined : settings[viewId]?.widths) ?? NO_WIDTHS;

/** The widths of the visible columns. */
export const datasetColumnSizes = (
  widths: GridWidths,
  columns: readonly Pick<GridColumn, 'id'>[],
): GridWidths =>
  Object.fromEntries(
    columns.flatMap(({ id }) => (widths[id] === undefined ? [] : [[id, widths[id]] as const])),
  );

const keyOf = (viewId: string) => `dataset:gridSetting:${viewId}`;

export function readSetting(memory: Pick<LocalMemory, 'read'>, viewId: string): GridSetting {
  try {
    const kept = parsedJson(memory.read(keyOf(viewId)) ?? '');
    if (!isPlainRecord(kept)) return NO_SETTING;
    return { widths: keptGridWidths(kept.widths), order: kept.order ?? null };
  } catch {
    return NO_SETTING;
  }
}

const NO_SETTING: GridSetting = { widths: NO_WIDTHS, order: null };

const keptGridWidths = (kept: unknown): GridWidths =>
  isPlainRecord(kept)
    ? Object.fromEntries(
        Object.entries(kept).filter(
          (entry): entry is [string, number] => Number(entry[1]) > 0 && Number.isFinite(entry[1]),
        ),
      )
    : NO_WIDTHS;
