import { createStore, type StoreApi } from 'zustand/vanilla';
import { createListeners } from '@velmora/core/async/listeners';
import type { CustomDataRow } from '@velmora/core/custom-data/row/custom-data-row';
import { updateRow } from '@velmora/core/custom-data/row/row-requests';
import type { BodyDoc } from '@velmora/core/document/body-doc';
import type { HttpClient } from '@velmora/core/http/http-client';
import type { ViewRef } from '@velmora/core/table-view/view-ref';
import { holdsSameData } from '@velmora/core/value/holds-same-data';
import { RequiredCardEmpty, type RowCreation } from '../row-modal/row-creation';
import type { SaveHintLine } from '../row-modal/row-save-hint';
import type { RowBodyHandle, RowBodyPortState, RowBodySnapshot, RowBodyPort } from './row-body-port';

/** What the dialog of a row provides for its body. */
interface RowModalBodyOptions {
  http: HttpClient;
  socketId(): string | null;
  /** The view in which the row is open. */
  through(): ViewRef | null;
  canEdit(): boolean;
  bodyRequired(): boolean;
  /** Whether a new row cannot be created because a required card is empty. */
  preventsCreation(): boolean;
  creation: RowCreation;
  hint: SaveHintLine;
  showSavedRow(answered: CustomDataRow, written: Partial<CustomDataRow>): void;
  readAgain(): Promise<void>;
  recheckHold(): void;
  revealHold(): void;
}

/** The state of the body's saves, for the dialog. */
interface RowBodySaves {
  /** `heldWaits` is true while the body of a new row cannot be saved because a required card is empty. */
  store: StoreApi<{ heldWaits: boolean }>;
  /** Resolves when everything that was unsent at the call was sent or has failed. */
  flush(): Promise<void>;
  waiting(): boolean;
  hasRealEdit(): boolean;
  releaseHeld(): void;
}

export interface RowModalBody {
  port: RowBodyPort;
  /** Null while no body is on the screen. */
  savesNow(): RowBodySaves | null;
  snapshot: StoreApi<RowBodySnapshot>;
  /** Updates the state of the port. Must be called after each check of the required cards. */
  afterCheck(): void;
  /** Shows a body that was restored from 版本紀錄, and saves it like an edit. */
  showRestoredBody(body: BodyDoc): void;
  /** Sends the remaining changes of the body when the dialog is removed. */
  sendLastChanges(): Promise<void>;
}

const NOTHING_HELD: RowBodySnapshot = { loaded: false, filled: false };

export function createRowModalBody(options: RowModalBodyOptions): RowModalBody {
  const { http, creation, hint, canEdit, preventsCreation, recheckHold } = options;
  const snapshot = createStore(() => NOTHING_HELD);
  const listeners = createListeners<[state: RowBodyPortState, previous: RowBodyPortState]>();
  let attached: { handle: RowBodyHandle; saves: RowBodySaves } | null = null;
  let hasRealEdit = false;
  let reported = stateNow();

  function stateNow(): RowBodyPortState {
    return { rowId: creation.rowId(), through: options.through(), bodyRequired: options.bodyRequired() };
  }

  function reportState(): void {
    const [previous, state] = [reported, stateNow()];
    if (holdsSameData(previous, state)) return;
    reported = state;
    listeners.tell(state, previous);
  }

  creation.store.subscribe(({ createdId }, before) => {
    if (createdId !== null && before.createdId === null) reportState();
  });

  function takeSnapshot(next: RowBodySnapshot): void {
    if (!holdsSameData(next, snapshot.getState())) snapshot.setState(next);
  }

  async function saveCopy(content: BodyDoc): Promise<void> {
    hint.set('saving');
    try {
      const fresh = await creation.withRow((id) =>
        updateRow(http, id, { content }, options.socketId(), options.through()),
      );
      hint.set('saved');
      options.showSavedRow(fresh, { content: fresh.content });
    } catch (error) {
      hint.set('error');
      throw error;
    }
  }

  /** Whether a new row contains only its Default Value, so that nothing would be lost. */
  const isDraftAsSeeded = () => creation.isDraft() && !hasRealEdit;

  const savesOf = ({ flush, waiting }: RowBodyHandle): RowBodySaves => {
    const store = createStore(() => ({ heldWaits: false }));
    return {
      store,
      flush,
      waiting: () => waiting() && !isDraftAsSeeded(),
      hasRealEdit: () => hasRealEdit,
      releaseHeld() {
        store.setState({ heldWaits: false });
        void flush();
      },
    };
  };

  return {
    snapshot,
    savesNow: () => attached?.saves ?? null,
    afterCheck: reportState,
    showRestoredBody: (body) => attached?.handle.showRestoredBody(body),
    async sendLastChanges() {
      const handle = attached?.handle;
      handle?.stop();
      await handle?.flush();
    },

    port: {
      state: () => reported,
      subscribe: listeners.on,
      requireRow: () =>
        creation
          .withRow((id) => id)
          .catch((error: unknown) => {
            if (error instanceof RequiredCardEmpty) options.revealHold();
            // The dialog saves again what it shows as not saved.
            else if (attached?.saves.waiting()) hint.set('error');
            throw error;
          }),
      isBodyHeldBack: () => creation.isDraft() && (preventsCreation() || !hasRealEdit),
      saveCopy,
      rowTouched: () => void options.readAgain(),

      docChanged(kind, next) {
        takeSnapshot(next);
        if (kind === 'edit' && canEdit()) {
          hasRealEdit = true;
          if (preventsCreation()) attached?.saves.store.setState({ heldWaits: true });
        }
        recheckHold();
      },
      bodyChanged(next) {
        takeSnapshot(next);
        recheckHold();
      },

      attach(handle) {
        const own = { handle, saves: savesOf(handle) };
        const stopListening = own.saves.store.subscribe(recheckHold);
        attached = own;
        return () => {
          stopListening();
          // If the component was mounted twice, only the newer one stays attached.
          if (attached !== own) return;
          attached = null;
          takeSnapshot(NOTHING_HELD);
        };
      },
    },
  };
}
