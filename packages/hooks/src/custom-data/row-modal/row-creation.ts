import type { CustomDataRow } from '@velmora/core/custom-data/row/custom-data-row';
import { FILL_REQUIRED_CARDS } from '@velmora/core/custom-data/row/row-save-warnings';
import { createStore, type StoreApi } from 'zustand/vanilla';

/** Thrown if a new row cannot be created because a required card is empty. */
export class RequiredCardEmpty extends Error {
  /** The message for the person who wanted to upload something. */
  readonly words = FILL_REQUIRED_CARDS;

  constructor() {
    super('A required card of the new row is empty.');
  }
}

export interface RowCreationOptions {
  /** The id of the row that the page shows in the dialog. Null for a new row. */
  shownId(): string | null;
  create(): Promise<CustomDataRow>;
  onCreated(row: CustomDataRow): void;
  mayBeCreated?(): boolean;
}

/** Creates a new row on the site when the first change must be saved, and only once for all changes. */
export interface RowCreation {
  store: StoreApi<{ createdId: string | null; inFlight: boolean }>;
  rowId(): string | null;
  isDraft(): boolean;
  isBeingCreated(): boolean;
  /** Calls `run` with the id of the row. If the row does not exist yet, it is created first. */
  withRow<Result>(run: (id: string) => Result | Promise<Result>): Promise<Result>;
  /** Does nothing if the row neither exists nor is being created. */
  ifCreated<Result>(run: (id: string) => Result | Promise<Result>): Promise<Result | undefined>;
}

export function createRowCreation({
  shownId,
  create,
  onCreated,
  mayBeCreated = () => true,
}: RowCreationOptions): RowCreation {
  const store = createStore(() => ({ createdId: null as string | null, inFlight: false }));
  let underWay: Promise<string> | null = null;

  const rowId = () => shownId() ?? store.getState().createdId;

  async function createRow(): Promise<string> {
    store.setState({ inFlight: true });
    try {
      const row = await create();
      // Set before the page is told about the row, so that everything the page starts then uses the new id.
      store.setState({ createdId: row.id, inFlight: false });
      onCreated(row);
      return row.id;
    } catch (error) {
      store.setState({ inFlight: false });
      throw error;
    }
  }

  function createOnce(): Promise<string> {
    if (underWay) return underWay;
    underWay = createRow();
    underWay.catch(() => (underWay = null));
    return underWay;
  }

  return {
    store,
    rowId,
    isDraft: () => rowId() === null,
    isBeingCreated: () => store.getState().inFlight,
    async withRow(run) {
      const id = rowId();
      if (id !== null) return run(id);
      if (!underWay && !mayBeCreated()) throw new RequiredCardEmpty();
      return run(await createOnce());
    },
    async ifCreated(run) {
      const id = rowId() ?? (await underWay?.catch(() => null)) ?? null;
      return id === null ? undefined : run(id);
    },
  };
}
