import type { CustomDataRow } from '@velmora/core/custom-data/row/custom-data-row';
import { FILL_REQUIRED_CARDS } from '@velmora/core/custom-data/row-saves/row-save-warnings';
import { createStore, type StoreApi } from 'zustand/vanilla';

/** Thrown if a new row cannot be created because a required card is empty. */
export class HeldBirth extends Error {
  /** The message for the person who wanted to upload something. */
  readonly words = FILL_REQUIRED_CARDS;

  constructor() {
    super('A required card of the new row is empty.');
  }
}

export interface RowBirthOptions {
  /** The id of the row that the page shows in the dialog. Null for a new row. */
  shownId(): string | null;
  create(): Promise<CustomDataRow>;
  onBorn(row: CustomDataRow): void;
  mayBeBorn?(): boolean;
}

/** Creates a new row on the site when the first change must be saved, and only once for all changes. */
export interface RowBirth {
  store: StoreApi<{ bornId: string | null; inFlight: boolean }>;
  rowId(): string | null;
  isDraft(): boolean;
  isBorning(): boolean;
  /** Calls `run` with the id of the row. If the row does not exist yet, it is created first. */
  withRow<Result>(run: (id: string) => Result | Promise<Result>): Promise<Result>;
  /** Does nothing if the row neither exists nor is being created. */
  ifBorn<Result>(run: (id: string) => Result | Promise<Result>): Promise<Result | undefined>;
}

export function createRowBirth({
  shownId,
  create,
  onBorn,
  mayBeBorn = () => true,
}: RowBirthOptions): RowBirth {
  const store = createStore(() => ({ bornId: null as string | null, inFlight: false }));
  let underWay: Promise<string> | null = null;

  const rowId = () => shownId() ?? store.getState().bornId;

  async function beBorn(): Promise<string> {
    store.setState({ inFlight: true });
    try {
      const row = await create();
      // Set before the page is told about the row, so that everything the page starts then uses the new id.
      store.setState({ bornId: row.id, inFlight: false });
      onBorn(row);
      return row.id;
    } catch (error) {
      store.setState({ inFlight: false });
      throw error;
    }
  }

  function birth(): Promise<string> {
    if (underWay) return underWay;
    underWay = beBorn();
    underWay.catch(() => (underWay = null));
    return underWay;
  }

  return {
    store,
    rowId,
    isDraft: () => rowId() === null,
    isBorning: () => store.getState().inFlight,
    async withRow(run) {
      const id = rowId();
      if (id !== null) return run(id);
      if (!underWay && !mayBeBorn()) throw new HeldBirth();
      return run(await birth());
    },
    async ifBorn(run) {
      const id = rowId() ?? (await underWay?.catch(() => null)) ?? null;
      return id === null ? undefined : run(id);
    },
  };
}
