import type { CustomDataRow } from '@velmora/core/custom-data/row/custom-data-row';
import type {
  GroupBatchAnswer,
  RowGroup as AnsweredGroup,
} from '@velmora/core/custom-data/rows-list/rows-list-endpoints';
import type { RowGroupsAnswer } from '@velmora/core/custom-data/rows-list/rows-list-requests';
import { groupTokenOf } from '@velmora/core/custom-table/row-grouping/group-token';
import type { ColumnFigures } from '@velmora/core/dataset/statistics/column-figures';
import type { CustomTableField } from '@velmora/core/custom-table/field/custom-table-field';
import { groupTokenOfRow } from '@velmora/core/custom-table/row-grouping/row-group';
import { holdsSameData } from '@velmora/core/value/holds-same-data';
import { createLatestGate, type LatestGate } from '@velmora/core/async/latest-gate';
import { createStore, type StoreApi } from 'zustand/vanilla';
import type { ListInUse } from '../../list-in-use/list-in-use';
import { orderAroundHeld } from '../../list-in-use/order-around-held';
import { groupsWhenSaved, regrouped } from '../unsaved-rows/shown-rows';
import type { UnsavedRows } from '../unsaved-rows/unsaved-rows';
import {
  createRowBatches,
  rowIn,
  type FirstReadOptions,
  type ReadOutcome,
  type RowBatch,
  type RowBatches,
  type RowBatchesParts,
} from './row-batches';

/** `sentRows` is the number of rows in the response, before changes were laid over it. */
type SentGroup = AnsweredGroup & { token: string; sentRows: number };

type Person = NonNullable<AnsweredGroup['person']>;

export interface GroupEntry {
  /** Null for the Empty Group. */
  key: string | null;
  token: string;
  /** The person to whom the group belongs, if the rows are grouped by a 人員 field. */
  person?: Person;
  batches: RowBatches;
}

export interface RowGroupsState {
  groups: readonly GroupEntry[];
  /** The total number of rows in all groups. */
  rowCount: number | null;
  loading: boolean;
  failed: boolean;
  /** The figures under the columns, by the token of the group. */
  figures: Readonly<Record<string, ColumnFigures>>;
}

export interface RowGroupsParts {
  /**
   * With `askAnew`, the request uses the current filters and order of the page, otherwise those of its last request.
   */
  readGroups(askAnew: boolean): Promise<RowGroupsAnswer>;
  readBatch(token: string, offset: number): Promise<GroupBatchAnswer>;
  /** The field by which a new request groups the rows. */
  groupField(): CustomTableField | null;
  unsaved: Pick<UnsavedRows, 'store' | 'shown'>;
  /** Returns the position of a new row in its group. The default is the first position. */
  positionOfCreated?: RowBatchesParts['positionOfCreated'];
  inUse: Pick<ListInUse, 'held' | 'notifyAtRest' | 'isBusy' | 'mayMoveAll'>;
  /** Whether the groups are below one another, so that a new row moves all groups below its own. */
  isStacked?: boolean;
}

export interface RowGroups {
  store: StoreApi<RowGroupsState>;
  /**
   * Reads the groups again when a changed value belongs to another group, or when the site has refused it. Returns the
   * function that ends this.
   */
  start(): () => void;
  load(options?: { quiet?: boolean; asManyAsNow?: boolean }): Promise<ReadOutcome>;
  /** Reads the next rows of a group, or repeats the read if it has failed. */
  more(token: string): Promise<void>;
  /**
   * Reads the groups again in the background, each with as many rows as it currently has. Always all of them, because a row
   * may have moved from one to another since the last read.
   */
  reread(): Promise<ReadOutcome>;
  groupOf(token: string): GroupEntry | undefined;
  /** Returns the group that contains the row. */
  groupWith(rowId: string): GroupEntry | undefined;
  /** Reads the first rows of a group of which only the number was sent. */
  openGroup(token: string): Promise<void>;
  /** Moves the row to this group, if the group is shown. */
  place(row: CustomDataRow, token: string): void;
  /** Updates the total number of rows. */
  recount(): void;
  /** Removes all groups, and ignores running reads. */
  forget(): void;
}

const GROUP_BATCH_SIZE = 25;

const NO_GROUPS: RowGroupsState = { groups: [], rowCount: null, loading: false, failed: false, figures: {} };

/** The rows of a page in Row Groups. Each group is a list that reads its own further rows. */
export function createRowGroups({
  readGroups,
  readBatch,
  groupField,
  unsaved,
  positionOfCreated = () => 0,
  inUse,
  isStacked = false,
}: RowGroupsParts): RowGroups {
  const store = createStore<RowGroupsState>(() => NO_GROUPS);
  const loads = createLatestGate();
  let shownField: number | undefined;

  const groupOf = (token: string) => store.getState().groups.find((group) => group.token === token);

  const groupWith = (rowId: string) =>
    store.getState().groups.find((group) => holdsRow(group, (id) => id === rowId));

  const unsavedPlaces = () => groupsWhenSaved(unsaved.store.getState().patches, groupField());

  const figureReads = new Map<string, LatestGate>();
  const gateOf = (token: string) => {
    const gate = figureReads.get(token) ?? createLatestGate();
    figureReads.set(token, gate);
    return gate;
  };

  /** Must be called when a read is sent, so that the figures of an older read never replace newer ones. */
  const figuresOf = (token: string) => {
    const isNewest = gateOf(token).begin();
    return ({ statistics }: Pick<GroupBatchAnswer, 'statistics'>) => {
      if (!statistics || !isNewest()) return;
      store.setState(({ figures }) => ({ figures: { ...figures, [token]: statistics } }));
    };
  };

  const createList = (token: string) =>
    createRowBatches({
      async read(offset) {
        const keepFigures = figuresOf(token);
        const answer = await readBatch(token, offset);
        keepFigures(answer);
        return { rows: answer.rows, rowCount: answer.count };
      },
      readFirstAgain: reread,
      positionOfCreated,
      inUse,
      isSavedHere: (id) => unsavedPlaces().get(id) === token,
      isHeldElsewhere(id) {
        if (!inUse.held().isHeld(id)) return false;
        const holder = groupWith(id);
        return holder !== undefined && holder.token !== token;
      },
      mayAdd: () => !isStacked || !inUse.isBusy() || !groupOf(token),
      batchSize: GROUP_BATCH_SIZE,
    });

  /**
   * The first rows of all groups come in one response. Each group takes part in this read from the moment when it is
   * sent, so that it keeps rows that are created or changed meanwhile.
   */
  const takeShare = async (
    group: GroupEntry,
    answer: Promise<{ groups: readonly SentGroup[] }>,
    options: Pick<FirstReadOptions, 'asManyAsNow' | 'keepsPlaces'>,
  ) => {
    const { token, batches } = group;
    const keepFigures = figuresOf(token);
    const batch = answer.then(({ groups }): RowBatch => {
      const share = groups.find((each) => each.token === token);
      if (share) keepFigures(share);
      const { rows = [], count = 0, sentRows = 0 } = share ?? {};
      return { rows, rowCount: count, movedIn: rows.length - sentRows };
    });
    const { kind } = await batches.readFirst({ ...options, quiet: true, batch });
    if (kind === 'answered') placeUnsaved(group, (id) => !options.keepsPlaces || !inUse.held().isHeld(id));
  };

  const read = async ({ quiet = false, asManyAsNow = false } = {}): Promise<ReadOutcome> => {
    const isNewest = loads.begin();
    if (!quiet) {
      const fieldId = groupField()?.id;
      // The old groups would be shown under the names of the new field, and dropping a card there would change its
      // value of that field.
      store.setState({ ...(fieldId !== shownField && NO_GROUPS), loading: true });
      shownField = fieldId;
    }
    const answer = readGroups(!quiet).then(({ groups }) => {
      // A pointer that rests on a row keeps all groups in place for some seconds.
      if (quiet && isStacked) inUse.mayMoveAll();
      // A card that was dragged has already left its old group, which must not hold it there.
      const isDragged = (id: string) => unsaved.store.getState().patches.get(id)?.movedTo !== undefined;
      for (const group of store.getState().groups) placeUnsaved(group, isDragged);
      const sent = groups.map((group): SentGroup => ({
        ...group,
        token: groupTokenOf(group.key),
        sentRows: group.rows.length,
      }));
      return { groups: regrouped(sent, unsavedPlaces()) };
    });
    const shares = store
      .getState()
      .groups.map((group) => takeShare(group, answer, { asManyAsNow, keepsPlaces: quiet }));

    try {
      const answered = (await answer).groups;
      if (!isNewest()) return { kind: 'overtaken' };
      const newest = answered.map(({ key, token, person }): GroupEntry => {
        const known = groupOf(token);
        if (known && holdsSameData(known.person, person)) return known;
        const entry = { key, token, ...(person && { person }), batches: known?.batches ?? createList(token) };
        if (!known) shares.push(takeShare(entry, answer, { keepsPlaces: quiet }));
        return entry;
      });
      await Promise.all(shares);
      if (!isNewest()) return { kind: 'overtaken' };
      const groups = quiet ? groupsInPlace(newest) : newest;
      store.setState({ groups, rowCount: sumOf(groups), loading: false, failed: false });
      return { kind: 'answered' };
    } catch (error) {
      await Promise.all(shares);
      if (!isNewest()) return { kind: 'overtaken' };
      store.setState({ loading: false, failed: true });
      return { kind: 'failed', error };
    }
  };

  /** While a row keeps its place, so does its group, even if the site has no more rows for it. */
  const groupsInPlace = (newest: readonly GroupEntry[]) => {
    const { isHeld } = inUse.held();
    const shown = store.getState().groups;
    const inPlace = new Set(shown.filter((group) => holdsRow(group, isHeld)).map(({ token }) => token));
    const groups = orderAroundHeld(shown.map(placedGroup), newest.map(placedGroup), {
      isHeld: (token) => inPlace.has(token),
      firstInView: undefined,
    }).map(({ group }) => group);
    if (groups.some((group, place) => group !== newest[place])) inUse.notifyAtRest();
    return groups;
  };

  const recount = () => store.setState(({ groups }) => ({ rowCount: sumOf(groups) }));

  const place: RowGroups['place'] = (row, token) => {
    const to = groupOf(token);
    if (!to) return;
    for (const group of store.getState().groups) if (group !== to) group.batches.remove(row.id);
    to.batches.addCreated(row);
    recount();
  };

  /** Moves the further rows of a group that have just been read, if their changes belong to other groups. */
  const placeUnsaved = (group: GroupEntry, mayMove = (_id: string) => true) => {
    for (const [id, token] of unsavedPlaces()) {
      const row = rowIn(group.batches, id);
      if (row && token !== group.token && mayMove(id)) place(row, token);
    }
  };

  /** Does not read if the group already has `enough` rows. */
  const readFurther = async (token: string, enough = Infinity) => {
    const group = groupOf(token);
    if (!group) return;
    const { batches } = group;
    await firstReadOf(batches);
    const { rows, tail } = batches.store.getState();
    if (rows.length < enough) await (tail === 'failed' ? batches.retry() : batches.readNext());
    placeUnsaved(group);
  };

  /** The last read for which the person is waiting. */
  let awaited: Promise<ReadOutcome> | null = null;
  const load: RowGroups['load'] = (options) => {
    const outcome = read(options);
    if (!options?.quiet) awaited = outcome;
    return outcome;
  };

  const reread = async (): Promise<ReadOutcome> => {
    // This read must not overtake one for which the person is waiting, or the page would not learn that the requested
    // rows are shown.
    const earlier = store.getState().loading ? await awaited : null;
    return !earlier || earlier.kind === 'answered' ? read({ quiet: true, asManyAsNow: true }) : earlier;
  };

  return {
    store,
    start: () =>
      unsaved.store.subscribe(({ patches }, { patches: before }) => {
        const field = groupField();
        if (!field) return;
        /** Whether the row now shows a value of another group than its own. */
        const isMisplaced = (rowId: string) => {
          const [value, last] = [patches, before].map((all) => all.get(rowId)?.field_values?.[field.id]);
          // A card that is dragged has moved by itself.
          if (value === last || patches.get(rowId)?.movedTo) return false;
          const group = groupWith(rowId);
          const row = group && rowIn(group.batches, rowId);
          return !!row && groupTokenOfRow(unsaved.shown(row), field) !== group?.token;
        };
        if ([...patches.keys(), ...before.keys()].some(isMisplaced)) void reread();
      }),
    load,
    reread,
    groupOf,
    groupWith,
    place,
    recount,
    more: (token) => readFurther(token),
    openGroup: (token) => readFurther(token, GROUP_BATCH_SIZE),
    forget() {
      loads.begin();
      store.setState(NO_GROUPS);
    },
  };
}

/** Resolves when no first rows of the list are being read. */
async function firstReadOf({ store }: RowBatches): Promise<void> {
  if (store.getState().tail !== 'waiting') return;
  await new Promise<void>((resolve) => {
    const stop = store.subscribe(({ tail }) => {
      if (tail === 'waiting') return;
      stop();
      resolve();
    });
  });
}

const placedGroup = (group: GroupEntry) => ({ id: group.token, group });

const holdsRow = ({ batches }: GroupEntry, isWanted: (id: string) => boolean) =>
  batches.store.getState().rows.some(({ id }) => isWanted(id));

const sumOf = (groups: readonly GroupEntry[]) =>
  groups.reduce((sum, { batches }) => sum + (batches.store.getState().rowCount ?? 0), 0);
